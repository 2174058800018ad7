/*
 * Instantiates each template below an inactive object and turns each exception into a failure of
 * its own, so that one run names all the broken ones. The count at the end keeps an empty list
 * from passing.
 */
#include "battle/field/layers.h"
#include "host/engine.h"
#include "host/scene/template.h"

#include <gtest/gtest.h>

using namespace host;

/// Every piece, behaviour, setting and child that a template names exists.
TEST(Templates, AllCanBeMade)
{
    const TempFolder folder;
    Engine engine({.headless = true, .assets = bakedAssets(), .data = folder.path, .seed = 1, .language = "en"});
    layers::SetUp(Physics::current());
    Object& asleep = Object::Create("asleep");
    asleep.SetActive(false);
    for (const std::string& path : Templates::current().all()) {
        try {
            Instantiate(*FindTemplate(path), &asleep);
        } catch (const std::exception& error) {
            ADD_FAILURE() << error.what();
        }
    }
    EXPECT_GT(asleep.children().size(), 20u);
}

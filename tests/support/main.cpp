#include "pilot/faults.h"
#include "pilot/temp_folder.h"
#include "support/faults.h"

namespace {

class FaultListener final : public testing::EmptyTestEventListener, public host::Service<FaultListener> {
public:
    std::optional<Faults> faults;
    std::vector<std::string> expected;

private:
    void OnTestStart(const testing::TestInfo&) override { faults.emplace(); }
    void OnTestEnd(const testing::TestInfo&) override
    {
        if (const std::string found = faults->Take(); !found.empty()) ADD_FAILURE() << "The game logged: " << found;
        for (const std::string& text : std::exchange(expected, {}))
            EXPECT_TRUE(faults->WasSeen(text)) << "No error was logged with: " << text;
        faults.reset();
    }
};

/// A failing ASSERT in a function that a test calls ends the test, too. Otherwise it would go on, and often crash.
class AssertListener final : public testing::EmptyTestEventListener {
    void OnTestPartResult(const testing::TestPartResult& result) override
    {
        const bool isException = !result.file_name(); // which has ended the test already
        if (result.fatally_failed() && !isException) throw testing::AssertionException(result);
    }
};

} // namespace

void AllowError(std::string text) { FaultListener::current().faults->Allow(std::move(text)); }

void ExpectError(std::string text)
{
    AllowError(text);
    FaultListener::current().expected.push_back(std::move(text));
}

int main(int argc, char** argv)
{
    // testing::TempDir() must belong to this run: other checkouts run the same tests at the same time.
    const TempFolder folder;
    std::filesystem::create_directory(folder.path);
    setenv("TEST_TMPDIR", folder.path.c_str(), 1);

    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new FaultListener);
    testing::UnitTest::GetInstance()->listeners().Append(new AssertListener); // last: those after it hear of no ASSERT
    return RUN_ALL_TESTS();
}

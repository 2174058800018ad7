/*
 * Tests how cloud save picks between the progress on a device and the copy in the cloud, and when
 * it sends, loads or asks. All devices live in one process: a device is the host's unique id
 * together with the savegame in the app context, and the helpers swap both. A test usually enables
 * cloud save on one device, switches, and enables it again, so that the second meets the first
 * one's upload. Results show in the cloud's documents, in the savegame that the next start would
 * load, and in the popups.
 */
#include "account/cloud/cloud_save.h"
#include "account/cloud/cloud_save_service.h"
#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "config/iap_ids.h"
#include "ecs/systems.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "host/widgets/text.h"
#include "savegame/changes.h"
#include "savegame/files.h"
#include "savegame/format.h"
#include "savegame/migrations/migrations.h"
#include "savegame/new_game.h"
#include "savegame/records/savegame.h"
#include "shop/store/iap_service.h"
#include "support/app_test.h"
#include "ui/button.h"
#include "ui/destroy.h"
#include "ui/unique_views.h"

namespace {

using Result = CloudOverrideRequestResult;

/// Several devices of one player, who is signed in.
class CloudTest : public AppTest {
protected:
    // The order matters: the services and the user come first, then a savegame at age 3 on
    // timeline 1, and only then the systems that work with them. The barrier and the destroying of
    // entities come after the features, at the end of the list.
    CloudTest()
    {
        contexts.service.SetLoggingService(std::make_shared<LoggingService>(loggingConfig_));
        contexts.service.SetTrackingService(std::make_shared<TrackingService>());
        InstallIapServices(contexts.service);
        contexts.app.SetFinalBarrier(std::make_shared<Barrier>());
        host::outside().accounts.Create("fenn@example.com", "password");
        // Gives the account service time to answer, so that a current user exists before cloud
        // save is set up.
        Run(0.1f);
        UseDevice("first", 3, 1);
        systems.Add<CloudSaveFeature>(contexts);
        systems.Add<UiEventSystems>(contexts);
        systems.Add(contexts.app.finalBarrier());
        systems.Add<DestroyFeature>(contexts);
        systems.Initialize();
    }

    /// Switches to a device that has a savegame of its own.
    void UseDevice(const char* id, int age, int timeline)
    {
        host::device().uniqueId = id;
        contexts.app.ReplaceSavegame(CreateSavegame());
        AgeSavegame& current = game().AgesSavegame.CurrentAge;
        current.AgeId = age;
        current.TimelineId = timeline;
        // A savegame at age 0 and timeline 0 stays without a noted change and so counts as an
        // untouched new game. Any other is marked as played on this device, which is why the id
        // has to be set first.
        if (age + timeline > 0) NoteChange(*contexts.app.savegame());
    }

    /// Switches to that device, with a copy of this one's savegame.
    void CopyTo(const char* id)
    {
        const Savegame& here = *contexts.app.savegame();
        // Going through the text gives a savegame that shares no object with the first, so gems
        // earned on one device don't appear on the other. It keeps what was noted about earlier
        // changes.
        const auto copy = ReadSavegame(SignSavegame(SerializeSavegame(here), here.Id));
        host::device().uniqueId = id;
        contexts.app.ReplaceSavegame(copy);
    }
    /// None of the numbers that are compared shows these gems.
    void EarnGems(double amount)
    {
        game().CurrencySavegame.GemsAmount += amount;
        NoteChange(*contexts.app.savegame());
    }
    /// Both devices start from one copy. What the second one earned is in the cloud, and the first one is in use.
    std::array<std::shared_ptr<Savegame>, 2> EarnOnTwoDevices()
    {
        // A new game has 1000 gems. Afterwards the cloud holds 8000 from the second device, and
        // the first has 1050 that the cloud knows nothing of.
        Enable();
        const auto first = contexts.app.savegame();
        CopyTo("second");
        const auto second = contexts.app.savegame();
        EarnGems(7000);
        ++game().AgesSavegame.CurrentAge.AgeId; // it is also ahead, which doesn't matter
        Enable();
        GoOnWith("first", first);
        EarnGems(50);
        return {first, second};
    }
    // Unlike UseDevice() and CopyTo(), this puts the very same savegame object back, so a device
    // continues with all it had earned in memory.
    void GoOnWith(const char* id, const std::shared_ptr<Savegame>& savegame)
    {
        host::device().uniqueId = id;
        contexts.app.ReplaceSavegame(savegame);
    }
    // Reads from the disk what a start would load, not the savegame in use. It shows whether
    // chosen progress was really stored for the restart.
    double gemsAtNextStart() { return SavegameFiles().LoadSavegame()->Data.GameSavegame->CurrencySavegame.GemsAmount; }

    VanguardsSavegame& game() { return *contexts.app.savegame()->Data.GameSavegame; }
    CloudSaveService& cloudSave() { return *contexts.service.cloudSaveService(); }
    bool isFeatureActive() { return contexts.game.cloudSaveFeatureEntity()->isActive(); }
    bool IsOpen(const char* view) { return GetUniqueView(contexts.ui, view) != nullptr; }

    /// Also waits for the disk, which doesn't follow the frames.
    void Finish(const host::Task<>& task)
    {
        // Gives up after 100 rounds without failing the test, so callers that depend on the end
        // have to check the task themselves.
        for (int i = 0; i < 100 && !task.isOver(); ++i) {
            Run(0);
            host::fileWriter().Wait();
        }
    }
    /// Returns the error; "" when all went well.
    std::string Enable()
    {
        // A conflict doesn't count as an error: when a question stays open, the task is neither
        // done nor failed, and this returns "" as well. Use EnableAndPress() where an answer is
        // needed.
        auto enabled = cloudSave().EnableCloudSaveAsync();
        Finish(enabled);
        if (!enabled.isFailed()) return {};
        try {
            std::rethrow_exception(enabled.error());
        } catch (const std::exception& error) {
            return error.what();
        }
    }
    /// For a conflict: the player presses these buttons, after `meanwhile`.
    void EnableAndPress(std::initializer_list<const char*> buttons, std::function<void()> meanwhile = {})
    {
        auto enabled = cloudSave().EnableCloudSaveAsync();
        // Time for the cloud to answer and for the question to open. With slower answers or a
        // battle, `meanwhile` has to run on until it is there; otherwise the loop below finds no
        // popup and presses nothing.
        Run(0.1f);
        if (meanwhile) meanwhile();
        // Finds the question by its component, not by the name of a view, and presses the buttons
        // in the given order. Choosing a side comes before "LoadButton", which confirms it.
        for (UiEntity& popup : contexts.ui.GetGroup(UiMatcher::CloudSaveMetadata()))
            for (const char* button : buttons)
                popup.gameObjectLink()->FindChild("Container")->FindChild(button)->get<PrismButton>()->FakeClick();
        Run(0.5f);
        Finish(enabled);
        EXPECT_TRUE(enabled.isDone());
    }
    std::string savegameInCloud()
    {
        host::fileWriter().Wait();
        return host::ReadFile(folder / "cloud/SaveGames" / (host::outside().accounts.currentUser()->Id + ".json"))
            .value_or("");
    }
    std::string idInCloud()
    {
        // Asks the document service instead of reading the file, and waits only 0.1 seconds, so it
        // needs a connection that answers quickly.
        auto document = host::outside().documents.Read("SaveGames/" + host::outside().accounts.currentUser()->Id);
        Run(0.1f);
        const std::string& text = document.result().value();
        // The searched text has 14 characters, from the quote before the name to the one that
        // opens the value. The id is the 36 characters after it.
        const size_t id = text.find(R"("SavegameId":")") + 14;
        return text.substr(id, 36);
    }

private:
    const LoggingConfig loggingConfig_;
};

// The local id in the cloud shows that the upload is part of enabling. A default DateTime means
// that nothing has been synchronised, and turning cloud save off goes back to that.
TEST_F(CloudTest, TheFirstDeviceSendsItsSavegame)
{
    EXPECT_TRUE(contexts.game.cloudSaveFeatureEntity()->isNotification() || !contexts.app.isCloudProviderInit());
    EXPECT_EQ(Enable(), "");
    EXPECT_TRUE(cloudSave().IsCloudSaveEnabled());
    EXPECT_TRUE(isFeatureActive());
    EXPECT_GT(cloudSave().LastSyncTimeUtc(), host::DateTime());
    EXPECT_EQ(idInCloud(), contexts.app.savegame()->Id);

    cloudSave().DisableCloudSave();
    EXPECT_FALSE(isFeatureActive());
    EXPECT_EQ(cloudSave().LastSyncTimeUtc(), host::DateTime());
}

TEST_F(CloudTest, EnablingItWithoutAUserIsAnError)
{
    host::outside().accounts.SignOut();
    EXPECT_EQ(Enable(), "No user logged in");
}

// The cloud has age 3 and the second device age 2 on the same timeline, so the cloud's copy wins
// without a question. It is stored for the next start, while the old progress stays in memory
// until then.
TEST_F(CloudTest, TheSavegameThatIsAheadStays)
{
    Enable();
    const std::string first = contexts.app.savegame()->Id;

    UseDevice("second", 2, 1);
    const std::string second = contexts.app.savegame()->Id;
    EXPECT_EQ(Enable(), "");
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
    // Until the restart, the old progress must not reach the cloud.
    auto upload = cloudSave().UploadSavegameAsync();
    Finish(upload);
    EXPECT_TRUE(upload.isDone());
    EXPECT_EQ(idInCloud(), first);
    const auto next = SavegameFiles().LoadSavegame();
    ASSERT_NE(next, nullptr);
    EXPECT_EQ(next->Id, first);
    EXPECT_EQ(next->Data.GameSavegame->AgesSavegame.CurrentAge.AgeId, 3);
    EXPECT_NE(first, second);
}

// Age 4 beats the cloud's age 3, so this time the local savegame is sent. The first device isn't
// told: it learns of it when its own upload finds another active device.
TEST_F(CloudTest, AnotherDeviceTakesOver)
{
    Enable();
    const auto first = contexts.app.savegame();
    UseDevice("second", 4, 1);
    const auto second = contexts.app.savegame();
    EXPECT_EQ(Enable(), "");
    EXPECT_EQ(idInCloud(), second->Id);

    // The first one notices it at its next upload, and takes the other's savegame.
    host::device().uniqueId = "first";
    contexts.app.ReplaceSavegame(first);
    auto upload = cloudSave().UploadSavegameAsync();
    Finish(upload);
    EXPECT_TRUE(upload.isDone());
    EXPECT_FALSE(Logged("Other device has taken over").empty());
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
    EXPECT_EQ(SavegameFiles().LoadSavegame()->Id, second->Id);
}

// Only the second device has noted a change since the copy was made. The first has nothing that
// the cloud lacks, so it can take the 1000 + 7000 gems without asking.
TEST_F(CloudTest, ADeviceTakesWhatWasEarnedOnTheOther)
{
    Enable();
    const auto first = contexts.app.savegame();
    CopyTo("second");
    EarnGems(7000);
    Enable();

    host::device().uniqueId = "first";
    contexts.app.ReplaceSavegame(first);
    Finish(cloudSave().UploadSavegameAsync());
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
    EXPECT_EQ(gemsAtNextStart(), 8000);
}

TEST_F(CloudTest, ProgressOnBothDevicesAsksOnce)
{
    const auto second = EarnOnTwoDevices()[1];
    // The player keeps the 1050 gems here and gives up the 8000. The upload must also record that
    // the second device's changes were part of this decision, or that device would ask the same
    // question again.
    EnableAndPress({"LocalSavegame/Button", "LoadButton"});
    EXPECT_FALSE(IsOpen("RestartPopupUiView"));

    GoOnWith("second", second);
    EXPECT_EQ(Enable(), "");
    EXPECT_TRUE(IsOpen("RestartPopupUiView")) << "the player has already given these up";
    EXPECT_EQ(gemsAtNextStart(), 1050);
}

TEST_F(CloudTest, AnUploadDuringTheQuestionIsLoadedToo)
{
    const auto devices = EarnOnTwoDevices();
    // While the question is open, the second device sends 600 more gems. The answer must load the
    // copy as it is by then, 8000 + 600, and not the one that was read for the question.
    EnableAndPress({"CloudSavegame/Button", "LoadButton"}, [&] {
        GoOnWith("second", devices[1]);
        EarnGems(600);
        Finish(cloudSave().UploadSavegameAsync());
        GoOnWith("first", devices[0]);
    });
    EXPECT_EQ(gemsAtNextStart(), 8600);
}

// The first device has already stored 8000 gems for its restart when the second one sends 600
// more. The last upload of the first one must look at the cloud again, so that the restart brings
// 8600.
TEST_F(CloudTest, TheRestartAlsoBringsWhatTheOtherDeviceEarnedMeanwhile)
{
    Enable();
    const auto first = contexts.app.savegame();
    CopyTo("second");
    const auto second = contexts.app.savegame();
    EarnGems(7000);
    Enable();
    GoOnWith("first", first); // it was left open
    Finish(cloudSave().UploadSavegameAsync());
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));

    GameEntity& feature = *contexts.game.cloudSaveFeatureEntity();
    // All devices share one context here, and so this flag too. It has to be off while the second
    // device uploads, and on again for the first, which still waits for its restart.
    feature.isPending(false);
    GoOnWith("second", second);
    EarnGems(600);
    Finish(cloudSave().UploadSavegameAsync());
    feature.isPending(true);
    GoOnWith("first", first);
    Finish(cloudSave().UploadLast());
    EXPECT_EQ(gemsAtNextStart(), 8600);
}

/// The system may stop a game that is left before a second one is answered.
TEST_F(CloudTest, TheLastUploadNeedsOneMessage)
{
    Enable();
    EarnGems(7000);
    // With one second for each answer, 1.1 seconds are enough for one message but not for two in a
    // row. The 1000 + 7000 gems must have arrived by then.
    host::outside().connection.secondsToAnswer = 1;
    const auto uploaded = cloudSave().UploadLast();
    Run(1.1f);
    EXPECT_NE(savegameInCloud().find(R"(GemsAmount\":8000)"), std::string::npos);
}

// The last upload leaves out much of the usual checking, but it still has to respect the version:
// the copy in the cloud must be the same text afterwards.
TEST_F(CloudTest, TheLastUploadReplacesNoSavegameOfANewerGame)
{
    Enable();
    const auto first = contexts.app.savegame();
    CopyTo("second");
    ++contexts.app.savegame()->Version;
    Enable();
    const std::string newer = savegameInCloud();
    GoOnWith("first", first); // it was left open
    Finish(cloudSave().UploadLast());
    EXPECT_TRUE(savegameInCloud() == newer);
}

// The upload leaves while one user is signed in and arrives when another one is. It has to fail
// with an error, and the other user's document must stay as it was.
TEST_F(CloudTest, AnUploadOnItsWayDoesNotReachTheNextAccount)
{
    UseDevice("first", 0, 0);
    host::outside().accounts.Create("other@example.com", "password");
    Run(0.1f);
    Enable();
    const std::string others = savegameInCloud();

    UseDevice("first", 3, 1);
    // Then() with an empty function drops the result, because Finish() takes only tasks without
    // one.
    Finish(host::outside().accounts.SignIn("fenn@example.com", "password").Then([](const auto&) {}));
    Enable();
    host::outside().connection.secondsToAnswer = 0.2f;
    const auto uploaded = cloudSave().UploadSavegameAsync();
    // Only the upload keeps its delay of 0.2 seconds. The sign-in that follows is answered at once
    // and so overtakes it.
    host::outside().connection.secondsToAnswer = 0;
    Finish(host::outside().accounts.SignIn("other@example.com", "password").Then([](const auto&) {}));
    Run(1);
    Finish(uploaded);
    EXPECT_THROW(uploaded.result(), host::DocumentError);
    EXPECT_TRUE(savegameInCloud() == others);
}

TEST_F(CloudTest, OlderVersionsUploadIsReplacedOnlyByChoice)
{
    // Without noted changes, nobody can tell whether the second device knew all that is in the
    // cloud. It therefore has to ask, although its savegame started as a copy of that one.
    contexts.app.savegame()->Data.LastChanges.clear(); // an older version notes no changes
    Enable();
    CopyTo("second");
    EarnGems(50);
    EnableAndPress({"CloseButton"});
    EXPECT_FALSE(cloudSave().IsCloudSaveEnabled());
}

TEST_F(CloudTest, OnlyANewGameIsReplacedWithoutAQuestion)
{
    // Three new games meet one account. The first puts 8000 gems into the cloud. The second has
    // earned 50 gems, so replacing it needs an answer. The third is untouched and gives way by
    // itself.
    UseDevice("first", 0, 0);
    EarnGems(7000);
    Enable();

    UseDevice("first", 0, 0); // as after logging out
    EarnGems(50);
    EnableAndPress({"CloseButton"});
    EXPECT_FALSE(cloudSave().IsCloudSaveEnabled());
    // Closing the question signed the user out, so he has to come back for the third part.
    Finish(host::outside().accounts.SignIn("fenn@example.com", "password").Then([](const auto&) {}));

    UseDevice("first", 0, 0);
    EXPECT_EQ(Enable(), "");
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
    EXPECT_EQ(gemsAtNextStart(), 8000);
}

// Purchases count on either side. The second device is behind in every number but has paid, so it
// asks. The third is far ahead, but now the copy in the cloud contains the purchase, so it asks
// too.
TEST_F(CloudTest, PurchasesAreNeverReplacedWithoutAQuestion)
{
    Enable();
    UseDevice("second", 0, 0);
    contexts.app.savegame()->Data.IapSavegame->BoughtIapIds.insert(5); // bought before the login
    EarnGems(6000);
    const std::string paid = contexts.app.savegame()->Id;
    EnableAndPress({"LocalSavegame/Button", "LoadButton"});
    EXPECT_EQ(idInCloud(), paid);

    UseDevice("third", 5, 5);
    EnableAndPress({"CloudSavegame/Button", "LoadButton"});
    EXPECT_EQ(idInCloud(), paid);
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
}

/// The store restores it by itself, also for a new game on another device.
TEST_F(CloudTest, RestorablePurchasesCauseNoQuestion)
{
    Enable();
    UseDevice("second", 0, 0);
    // This pass is also a purchase, but one that doesn't hold back the choice. The cloud's age 3
    // on timeline 1 is ahead of a new game, so it is taken at once despite the 50 gems.
    contexts.app.savegame()->Data.IapSavegame->BoughtIapIds.insert(IapIds::VanguardFundPass);
    EarnGems(50);
    EXPECT_EQ(Enable(), "");
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
}

// Taking over has two steps: the chosen copy is stored on the disk, and then the cloud names this
// device as the active one. In the other order, a game killed in between would be active with its
// old progress and could send that.
TEST_F(CloudTest, DeviceIsActiveOnlyWithTheChosenProgress)
{
    Enable();
    const std::filesystem::path chosen = folder / "cloudsave.json";
    const auto isSecondActive = [&] {
        const std::string user = host::outside().accounts.currentUser()->Id;
        return host::ReadFile(folder / "cloud/ActiveSyncs" / (user + ".json")).value().find("second") !=
               std::string::npos;
    };

    // The network fails between the two steps: everything stays as it was.
    UseDevice("second", 2, 1);
    // Stops in the first frame in which the chosen copy is on the disk, so the connection breaks
    // just before the second step. The copy must then be removed again, as the device didn't
    // become active.
    auto enabled = cloudSave().EnableCloudSaveAsync();
    while (!enabled.isOver() && !std::filesystem::exists(chosen)) Run(0);
    host::device().SetReachability(host::Reachability::None);
    Finish(enabled);
    EXPECT_THROW(enabled.result(), host::DocumentError); // and no logged error
    EXPECT_FALSE(isSecondActive());
    EXPECT_FALSE(std::filesystem::exists(chosen));
    host::device().SetReachability(host::Reachability::Lan);

    // Checks the rule in each frame of a second, undisturbed attempt: as soon as the device is
    // active, the chosen copy exists.
    for (enabled = cloudSave().EnableCloudSaveAsync(); !enabled.isOver(); Run(0))
        ASSERT_TRUE(!isSecondActive() || std::filesystem::exists(chosen)) << "the game could be killed in this frame";
    EXPECT_TRUE(isSecondActive());
}

TEST_F(CloudTest, ALostUploadDoesNotLockTheAccount)
{
    // The cloud names an active device, but there is no savegame: that device announced itself,
    // and its upload never arrived. The next one has to be able to take its place.
    Finish(host::outside().documents.Write("ActiveSyncs/" + host::outside().accounts.currentUser()->Id,
                                           R"({"DeviceId":"lost","SavegameId":""})"));
    EXPECT_EQ(Enable(), "");
    EXPECT_EQ(idInCloud(), contexts.app.savegame()->Id);
}

/// The upload is refused, but no other device has taken over.
TEST_F(CloudTest, LoggingOutDuringTheFirstUploadIsNoError)
{
    // The delay leaves time to sign out between the moment cloud save is on and the answer to the
    // first upload. The loop above the sign-out waits for exactly that moment.
    host::outside().connection.secondsToAnswer = 0.1f;
    auto enabled = cloudSave().EnableCloudSaveAsync();
    while (!enabled.isOver() && !cloudSave().IsCloudSaveEnabled()) Run(0);
    host::outside().accounts.SignOut();
    Finish(enabled);
    EXPECT_THROW(enabled.result(), host::DocumentError);
    EXPECT_FALSE(cloudSave().IsCloudSaveEnabled());
}

TEST_F(CloudTest, ANewerSavegameAsksForAnUpdate)
{
    contexts.app.savegame()->Version = kSavegameVersion + 1;
    Enable();
    // Age 9 on timeline 9 would win any comparison. The version is looked at first, so the player
    // is asked to update, and is signed out with cloud save off.
    UseDevice("second", 9, 9);
    EXPECT_EQ(Enable(), "");
    EXPECT_TRUE(IsOpen("CloudSaveVersionConflictPopupUiView"));
    EXPECT_FALSE(cloudSave().IsCloudSaveEnabled());
    EXPECT_FALSE(host::outside().accounts.currentUser());
}

// Age 5 on timeline 0 against age 3 on timeline 1: each is ahead in one number. The player decides
// first for the local savegame and then, on the other device, for the one in the cloud.
TEST_F(CloudTest, ThePlayerChoosesWhereNeitherIsAhead)
{
    Enable();
    const std::string first = contexts.app.savegame()->Id;
    UseDevice("second", 5, 0);
    const std::string second = contexts.app.savegame()->Id;

    // Changes his mind twice before confirming. Only the last side that was pressed may count.
    EnableAndPress({"LocalSavegame/Button", "CloudSavegame/Button", "LocalSavegame/Button", "LoadButton"});
    EXPECT_EQ(idInCloud(), second);
    EXPECT_TRUE(cloudSave().IsCloudSaveEnabled());

    UseDevice("first", 3, 1);
    // Looking at the log also empties it, so the count of checksums below covers only what happens
    // after this line: the chosen copy is written once.
    EXPECT_FALSE(Logged("SavegameMetaDataUiView Setup").empty());
    EnableAndPress({"CloudSavegame/Button", "LoadButton"});
    EXPECT_EQ(Logged("Adding checksum to save file...").size(), 1u);
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
    EXPECT_EQ(SavegameFiles().LoadSavegame()->Id, second);
    EXPECT_NE(first, second);
}

TEST_F(CloudTest, QuestionShowsTheTimeOfCopiesFromOneDay)
{
    // In this notation the sign is reversed: -2 means two hours ahead of UTC. 23:30:30 on the 5th
    // is therefore 01:30:30 on the 6th for the player, and the dates have to follow his clock.
    host::SetTimeZone("XXX-2");
    for (const auto& [seconds, here, there] : {
             // The labels get only as exact as needed to tell the copies apart. A day between them
             // shows in the date, an hour needs the minutes, and ten seconds need the seconds. The
             // copy from an hour before is from another day in UTC, but from the same one for the
             // player.
             std::tuple(86400, "06-01-26", "05-01-26"),
             {3600, "06-01-26 01:30", "06-01-26 00:30"},
             {10, "06-01-26 01:30:30", "06-01-26 01:30:20"},
         }) {
        host::clock().SetUtcNow(host::DateTime::Utc(2026, 1, 5, 23, 30, 30));
        // Notes a change at the time just set, which is the time that the local side shows.
        EarnGems(1);
        const auto cloud = std::make_shared<CloudSaveMetadata>(cloudSave().CreateSavegameMetadata());
        cloud->LastUploadTimeUtc = host::clock().utcNow() - host::TimeSpan::Seconds(seconds);
        UiEntity& question = OpenUniqueView(contexts.ui, "CloudSaveConflictPopupUiView", [&](UiEntity& view) {
            view.AddCloudSaveMetadata(cloud);
            view.AddTaskCompletionSource(std::make_shared<CloudSaveChoice>());
        });
        const auto dateOf = [&](const char* side) {
            const std::string label = std::string("Container/") + side + "/Button/Progress/DateLabel";
            return question.gameObjectLink()->FindChild(label)->get<host::Text>()->text();
        };
        EXPECT_EQ(dateOf("LocalSavegame"), here);
        EXPECT_EQ(dateOf("CloudSavegame"), there);
        // The view is unique, so the old question has to be gone before the next pass opens one
        // with other times.
        question.isOpen(false);
        Run(0.5f);
    }
    // Puts the zone back for the tests that run after this one.
    host::SetTimeZone("UTC");
}

TEST_F(CloudTest, QuestionShowsWhenProgressWasMadeNotOpened)
{
    const auto devices = EarnOnTwoDevices();
    const host::DateTime played = host::clock().utcNow();
    host::clock().SetUtcNow(played + host::TimeSpan::Days(5));
    // The second device enables cloud save five days later without playing. Neither side of the
    // question may show that day, since no progress was made on it.
    GoOnWith("second", devices[1]);
    Enable();
    GoOnWith("first", devices[0]);
    EnableAndPress({"CloseButton"}, [&] {
        const UiEntity& question = *contexts.ui.GetGroup(UiMatcher::CloudSaveMetadata()).first();
        EXPECT_EQ(question.cloudSaveMetadata()->LastUploadTimeUtc.date(), played.date());
        EXPECT_EQ(cloudSave().CreateSavegameMetadata().LastUploadTimeUtc.date(), played.date());
    });
}

// First a question and then a restart come up during a battle. Both have to wait until it is over,
// and then appear without being asked for again.
TEST_F(CloudTest, TheQuestionAndTheRestartWaitForTheEndOfABattle)
{
    Enable();
    const auto& questions = contexts.ui.GetGroup(UiMatcher::CloudSaveMetadata());
    UseDevice("second", 5, 0);
    contexts.game.isBattleSession(true);
    EnableAndPress({"LocalSavegame/Button", "LoadButton"}, [&] {
        EXPECT_TRUE(questions.isEmpty());
        contexts.game.isBattleSession(false);
        Run(0.1f);
        EXPECT_FALSE(questions.isEmpty());
    });

    // Age 4 against the cloud's age 5, which the second device has just sent, on the same
    // timeline: the cloud wins without a question, so only the restart popup is left to wait.
    UseDevice("third", 4, 0);
    host::outside().connection.secondsToAnswer = 1;
    auto enabled = cloudSave().EnableCloudSaveAsync();
    // Long enough for three answers of one second each. The files are then written before the
    // battle begins, so it falls into the last step of taking over.
    Run(3.1f);
    host::fileWriter().Wait();
    Run(0.1f);
    contexts.game.isBattleSession(true); // the battle begins when all is read, and this device takes over
    Run(2);
    EXPECT_FALSE(IsOpen("RestartPopupUiView"));
    contexts.game.isBattleSession(false);
    Finish(enabled);
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
}

// The question has to wait for the battle, and in the meantime the second device sends 7000 gems.
// What the player then chooses must be the copy with 1000 + 7000, not the one that was read before
// the battle.
TEST_F(CloudTest, UploadDuringTheBattleIsInTheQuestion)
{
    Enable();
    const auto first = contexts.app.savegame();
    CopyTo("second");
    const auto second = contexts.app.savegame();
    Enable(); // the second device takes over, and has earned nothing yet
    GoOnWith("first", first);
    EarnGems(50);
    host::outside().connection.secondsToAnswer = 1;
    EnableAndPress({"CloudSavegame/Button", "LoadButton"}, [&] {
        contexts.game.isBattleSession(true); // the battle begins while the cloud is read
        Run(3);
        EXPECT_TRUE(contexts.ui.GetGroup(UiMatcher::CloudSaveMetadata()).isEmpty());
        // The second device's upload has to be finished within this pause, before the first one
        // goes on and the question opens.
        host::outside().connection.secondsToAnswer = 0;
        GoOnWith("second", second);
        EarnGems(7000);
        Finish(cloudSave().UploadSavegameAsync());
        GoOnWith("first", first);
        contexts.game.isBattleSession(false);
        Run(0.1f);
    });
    ASSERT_TRUE(IsOpen("RestartPopupUiView"));
    EXPECT_EQ(gemsAtNextStart(), 8000);
}

// Staying signed in without an answer would leave two kinds of progress for one account, so
// closing the question also ends the session.
TEST_F(CloudTest, ClosingTheQuestionSignsOut)
{
    Enable();
    UseDevice("second", 5, 0);
    EnableAndPress({"CloseButton"});
    EXPECT_FALSE(cloudSave().IsCloudSaveEnabled());
    EXPECT_FALSE(host::outside().accounts.currentUser());
}

TEST_F(CloudTest, TheWarningOfAnOverrideHasTwoAnswers)
{
    for (const auto& [button, answer] :
         {std::pair("UseLocalButton", Result::UseLocalSave), {"CloseButton", Result::Abort}}) {
        // The test keeps a share of the choice and can read the answer after the popup is gone.
        const auto choice = std::make_shared<CloudSaveChoice>();
        const UiEntity& notice = OpenUniqueView(contexts.ui, "OverrideProgressNoticePopup",
                                                [&](UiEntity& view) { view.AddTaskCompletionSource(choice); });
        Run(0.5f);
        notice.gameObjectLink()->FindChild(button)->get<PrismButton>()->FakeClick(true);
        Run(0.5f);
        ASSERT_TRUE(choice->task().isOver()) << button;
        EXPECT_EQ(choice->task().result(), answer);
    }
}

// An untouched new game would normally give way to the copy in the cloud at once. Here that copy
// can't be read, so enabling fails before anything is stored for a restart.
TEST_F(CloudTest, ABrokenCopyInTheCloudChangesNothing)
{
    ExpectError("Error while enabling cloud save!");
    Enable();
    auto document = host::outside().documents.Read("SaveGames/" + host::outside().accounts.currentUser()->Id);
    Run(0.1f);
    std::string text = document.result().value();
    text.replace(text.find("GemsAmount"), 3, "\\u0");
    Finish(host::outside().documents.Write("SaveGames/" + host::outside().accounts.currentUser()->Id, text));

    UseDevice("second", 0, 0);
    EXPECT_NE(Enable(), "");
    EXPECT_FALSE(cloudSave().IsCloudSaveEnabled());
    EXPECT_FALSE(IsOpen("RestartPopupUiView"));
    EXPECT_FALSE(std::filesystem::exists(folder / "cloudsave.json"));
}

// The savegame here is at age 3 on timeline 1, and the rows describe the cloud's. Equal or behind
// keeps the local one, and ahead in at least one number without being behind in another takes the
// cloud's. Mixed results, like age 4 on timeline 0, give Abort. A newer version gives Cancel
// whatever the numbers are, while an older one doesn't matter.
TEST_F(CloudTest, ComparesProgressInAllFourNumbers)
{
    constexpr int kNow = kSavegameVersion;
    const struct {
        int age, timeline;
        double damage, health;
        int version;
        Result result;
    } cases[] = {
        {3, 1, 1, 1, kNow, Result::UseLocalSave}, {2, 1, 0.5, 1, kNow, Result::UseLocalSave},
        {4, 1, 1, 1, kNow, Result::UseCloudSave}, {3, 1, 1, 1.01, kNow, Result::UseCloudSave},
        {4, 0, 1, 1, kNow, Result::Abort},        {2, 1, 1.01, 1, kNow, Result::Abort},
        {0, 0, 1, 1, kNow + 1, Result::Cancel},   {3, 1, 1, 1, kNow - 1, Result::UseLocalSave},
    };
    for (const auto& cloud : cases)
        EXPECT_EQ(AutoSelectSavegame(contexts,
                                     {{}, cloud.version, cloud.age, cloud.timeline, cloud.damage, cloud.health, {}}),
                  cloud.result);
}

TEST_F(CloudTest, SendsAboutOnceAMinuteAndWhenAsked)
{
    contexts.app.isCloudProviderInit(true);
    Enable();
    Run(0.1f);
    const auto uploadsIn = [&](float seconds) {
        // Empties the log, so that the count below covers this call alone.
        Logged("");
        for (float time = 0; time < seconds; time += 10) {
            // Reports a local save for one frame in each step of ten seconds. The clock is moved
            // by hand, so minutes pass within a few frames, and the wait for the disk lets an
            // upload finish before the next step.
            contexts.app.isSavegameWrite(true);
            Run(0);
            contexts.app.isSavegameWrite(false);
            host::clock().SetUtcNow(host::clock().utcNow() + host::TimeSpan::Seconds(10));
            Run(0.2f);
            host::fileWriter().Wait();
            Run(0.2f);
        }
        return Logged("Successfully updated cloud save").size();
    };
    // Five steps stay below a minute after the upload made by enabling. The thirteen that follow
    // bring two, though a save was reported in each.
    EXPECT_EQ(uploadsIn(50), 0u);
    EXPECT_EQ(uploadsIn(130), 2u);

    // This flag asks for an upload at once, without waiting for the minute. The system takes it
    // back itself, so one request gives one upload.
    contexts.app.isCloudSavegameWrite(true);
    Run(0.1f);
    host::fileWriter().Wait();
    Run(0.1f);
    EXPECT_EQ(Logged("Successfully updated cloud save").size(), 1u);
    EXPECT_FALSE(contexts.app.isCloudSavegameWrite());

    // The last upload now lies almost an hour in the future. Waiting until a minute has passed
    // since then would stop uploads for all that time, so a clock that was set back has to count
    // as due.
    host::clock().SetUtcNow(host::clock().utcNow() - host::TimeSpan::Hours(1));
    EXPECT_EQ(uploadsIn(10), 1u);
}

} // namespace

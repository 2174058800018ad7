// Accounts with their popups, on one device and on two that share a cloud.

#include "account/cloud/cloud_save_service.h"
#include "account/operations.h"
#include "analytics/tracking_service.h"
#include "app/prism_product.h"
#include "currency/currencies.h"
#include "currency/products.h"
#include "host/data/files.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "host/scene/input.h"
#include "savegame/saving.h"
#include "support/running_game.h"
#include "ui/button.h"

namespace fs = std::filesystem;

namespace {

// Plays whole games without a screen. The fixture itself is the first device, and a second one is
// a separate HeadlessGame that sees the same cloud folder. Tests go through the account operations
// or the popups, then look at the files in the cloud or at the progress after a restart.
class AccountTest : public RunningGame {
protected:
    AccountTest() { Run(1.5f); } // until the loading screen has gone

    /// Waits for the disk in every frame.
    static void Await(HeadlessGame& device, const std::function<bool()>& condition)
    {
        // The comma first lets the file writer finish and then asks the condition, so a condition
        // that depends on a written file doesn't race with the disk. A timeout after three seconds
        // only leaves this helper, and the calling test goes on.
        ASSERT_TRUE(device.RunUntil(3, [&] { return host::fileWriter().Wait(), condition(); }));
        device.Run(0.3f);
    }
    template <class T>
    T Result(host::Task<T> task)
    {
        // The frames run on the first device, so this can't wait for a task of the second one; use
        // Await with that device there.
        Await(*this, [&] { return task.isOver(); });
        return task.result();
    }
    void SignUp(const std::string& email)
    {
        // The password is the same for each account made here, which is why later log-ins can pass
        // "secret" with any of these addresses.
        ASSERT_EQ(Result(SignUpWithEmail(contexts(), email, "secret")), SignInResult::SignedIn);
    }
    /// Two accounts, on timeline 2 and 5. The player stays in the latter. Returns the id of the former.
    std::string SignUpNearAndFar()
    {
        Do("timeline 2");
        SignUp("near@pebble.example");
        const std::string near = UserId();
        // Logging out and restarting gives a new game. Without both, the second account would
        // start from the first one's timeline 2 instead of its own progress.
        Result(LogOut(contexts()));
        Restart();
        Do("timeline 5");
        SignUp("far@pebble.example");
        return near;
    }
    static void FillIn(HeadlessGame& device, const std::string& email, const std::string& password,
                       const std::string& form = "EmailLogInPopupUiView")
    {
        device.Do("open " + form);
        device.Run(0.3f);
        host::input().Text(email);
        // Text goes to the field that has the focus. The e-mail comes first, and Tab moves on to
        // the password.
        host::input().KeyDown({"Tab"});
        host::input().Text(password);
    }
    /// Ends the game on the first device: only one engine can run at a time.
    std::unique_ptr<HeadlessGame> SecondDevice()
    {
        Quit();
        fs::create_directories(secondFolder_.path);
        // Only the cloud folder is shared. Everything else in the second data folder is the
        // device's own, so it starts with a new game. Creating the link throws when it already
        // exists, so a test can call this once.
        fs::create_directory_symlink(dataFolder() / "cloud", secondFolder_.path / "cloud");
        host::Options options = Seeded(4);
        options.data = secondFolder_.path;
        auto device = std::make_unique<HeadlessGame>(options);
        device->RunToHomeScreen();
        device->Run(1.5f);
        return device;
    }
    /// The player logs in there, and the account's progress takes over.
    std::unique_ptr<HeadlessGame> LogInOnSecondDevice(const std::string& email)
    {
        auto device = SecondDevice();
        FillIn(*device, email, "secret");
        device->Tap("LogInButton");
        // This popup shows that the account's progress was chosen and waits to be loaded. The
        // restart below is what brings it into the game, so the account must hold progress that
        // replaces the second device's new game.
        Await(*device, [&] { return device->IsVisible("RestartPopupUiView"); });
        device->Restart();
        device->RunToHomeScreen();
        return device;
    }
    /// The cloud has later progress then, and the goods are still on their way.
    void PayForGemsAndCrash()
    {
        // Starts the first device again after SecondDevice() ended it. The second one must have
        // quit before, as only one engine can run.
        Restart();
        Run(1);
        Do("currency Gems 50");
        engine().Pause(true); // uploads them
        engine().Pause(false);
        ProductOf(game(), 3).isIapPurchase(true);
        Run(0.3f);
        Object("TestStoreView/Take").get<PrismButton>()->FakeClick(true);
        // From here the store has a pending purchase that the game hasn't handed over. Killing the
        // game now leaves 50 gems in the cloud and 1000 on their way, so whoever receives both
        // ends up with 1050.
        ASSERT_TRUE(RunUntil(1, [] { return !host::outside().store.pending().empty(); }));
        HeadlessGame::Kill();
        Quit();
    }
    bool isCloudOn() { return contexts().service.cloudSaveService()->IsCloudSaveEnabled(); }
    std::string CloudFile(const std::string& name)
    {
        // Writes may still be queued, and reading before they are done would show an older file. A
        // file that doesn't exist reads as "", so a deleted savegame looks like one that was never
        // sent.
        host::fileWriter().Wait();
        return host::ReadFile(dataFolder() / "cloud" / name).value_or("");
    }
    std::string CloudSavegame(const std::string& user) { return CloudFile("SaveGames/" + user + ".json"); }
    bool IsOnBoards(const std::string& user) { return CloudFile("boards.json").find(user) != std::string::npos; }

private:
    // Belongs to the fixture, so it outlives the second device, which is a local variable of the
    // test.
    TempFolder secondFolder_;
};

// The regular upload isn't due yet when the timeline changes, so only the one made by LogOut can
// carry timeline 2 to the second device. The first device has a new game after its restart.
TEST_F(AccountTest, ProgressUpToTheLogOutIsFoundOnASecondDevice)
{
    SignUp("pip@pebble.example");
    Do("timeline 2"); // less than a minute after the last upload
    EXPECT_TRUE(Result(LogOut(contexts())));
    Restart();
    EXPECT_EQ(game().currentTimeLine(), 0);

    const auto second = LogInOnSecondDevice("pip@pebble.example");
    second->Run(0.3f);
    EXPECT_EQ(second->game().currentTimeLine(), 2);
    EXPECT_TRUE(second->contexts().app.isLoggedIn());
}

/// Without cards and in the first age, a player is no further than a new game.
TEST_F(AccountTest, NewPlayersGemsAreUploadedWhenTheGameCloses)
{
    SignUp("pip@pebble.example");
    Do("currency Gems 7000"); // less than a minute after the last upload
    // SecondDevice() quits the first game on the way, and that is the closing this test is about.
    // No other step before it uploads the 7000 gems.
    const auto second = LogInOnSecondDevice("pip@pebble.example");
    EXPECT_EQ(GetCurrencyAmountOwned(second->game(), CurrencyType::Gems), 7000);
}

/// The system may end a minimised game.
TEST_F(AccountTest, MinimisingTheGameUploadsItsProgress)
{
    SignUp("pip@pebble.example");
    Do("currency Gems 7654");
    engine().Pause(true);
    // The savegame is a JSON text inside a JSON document, so its quotes are escaped there and the
    // search has to include the backslash. No frame runs between the pause and this look: the
    // upload must need none.
    EXPECT_NE(CloudSavegame(UserId()).find(R"(GemsAmount\":7654)"), std::string::npos);
}

/// It is the active one since it has seen progress from here.
TEST_F(AccountTest, AnotherDeviceThatWasLeftOpenStopsNoLastUpload)
{
    SignUp("pip@pebble.example");
    Do("currency Gems 7654");
    // Makes the cloud name another device as the active one, while the savegame there is still
    // from this device. An upload that went by this entry alone would be given up, and the 7654
    // gems would be missing.
    host::WriteFile(dataFolder() / "cloud/ActiveSyncs" / (UserId() + ".json"),
                    R"({"DeviceId":"other","SavegameId":""})");
    engine().Pause(true);
    EXPECT_NE(CloudSavegame(UserId()).find(R"(GemsAmount\":7654)"), std::string::npos);
}

/// Tasks still run during the last upload. What fails then is no error.
TEST_F(AccountTest, ClosingTheGameWithoutAdsIsNoError)
{
    SignUp("pip@pebble.example");
    // Each pass closes the game that the pass before left after one frame less, so the closing
    // meets the start-up tasks at many different points.
    for (int frames = 1; frames < 20; ++frames) {
        HeadlessGame::Restart();
        host::outside().ads.hasAds = false;
        for (int i = 0; i < frames; ++i) Step();
    }
}

TEST_F(AccountTest, TheConflictPopupLiesAboveTheInputBlock)
{
    // Timeline 1 in the first age against age 3 on timeline 0: each side is ahead in one number,
    // so neither can be chosen without asking the player.
    Do("timeline 1");
    Do("signin");
    Await(*this, [&] { return isCloudOn(); });

    const auto second = SecondDevice();
    second->Do("age 3");
    second->Do("signin");
    Await(*second, [&] { return second->IsVisible("CloudSaveConflictPopupUiView"); });
    second->engine().Pause(true); // coming back checks the profile, which must not ask a second time
    second->engine().Pause(false);
    second->Run(0.3f);
    // The first tap only marks the copy from the cloud, and the second one confirms it. Both have
    // to reach the popup, which they couldn't if the input block lay above it.
    second->Tap("CloudSavegame/Button");
    second->Tap("LoadButton");
    Await(*second, [&] { return second->IsVisible("RestartPopupUiView"); });
    EXPECT_FALSE(second->IsVisible("CloudSaveConflictPopupUiView") || second->IsVisible("BlockInputView"));
    second->Restart();
    second->RunToHomeScreen();
    EXPECT_EQ(second->game().currentTimeLine(), 1);
}

/// Otherwise one account could get the other's progress.
TEST_F(AccountTest, NoSecondSignInBeforeTheFirstIsAnswered)
{
    // Two seconds keep the first sign-in unanswered while the test tries to close the form. The
    // tap has to throw because nothing behind the input block can be pressed.
    host::outside().connection.secondsToAnswer = 2;
    FillIn(*this, "pip@pebble.example", "secret");
    Tap("LogInButton");
    EXPECT_ANY_THROW(Tap("EmailLogInPopupUiView/CloseButton"));
}

// Without a connection the last upload can't succeed, so the first LogOut returns false and
// changes nothing. Once cloud save is off there is no upload to wait for: the user leaves, and
// timeline 2 stays on the device instead of a new game.
TEST_F(AccountTest, LoggingOutKeepsProgressThatIsNotInTheCloud)
{
    SignUp("pip@pebble.example");
    Do("timeline 2");
    host::device().SetReachability(host::Reachability::None);
    EXPECT_FALSE(Result(LogOut(contexts())));
    EXPECT_TRUE(HasUser() && isCloudOn());

    contexts().service.cloudSaveService()->DisableCloudSave();
    EXPECT_TRUE(Result(LogOut(contexts())));
    Restart();
    EXPECT_FALSE(HasUser());
    EXPECT_EQ(game().currentTimeLine(), 2);
}

// The game in use belongs to the near account until the restart, although the far one is already
// signed in. An upload in that time would replace timeline 5 with a new game.
TEST_F(AccountTest, ChangingAccountsLeavesTheOthersProgressAlone)
{
    Do("timeline 5");
    SignUp("far@pebble.example");
    const std::string far = UserId();
    Result(LogOut(contexts()));
    Restart();
    const std::string saved = CloudSavegame(far);

    SignUp("near@pebble.example");
    Result(SignInWithEmail(contexts(), "far@pebble.example", "secret"));
    // Longer than the minute between uploads, so a regular one would have come by now.
    Run(75);
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
    EXPECT_EQ(CloudSavegame(far), saved);
}

// The player is in the far account when the loop begins, so the first pass leaves it with 7000
// gems that aren't uploaded yet, and the second pass must find them again. The near account still
// has the 1000 of a new game.
TEST_F(AccountTest, EachAccountKeepsItsOwnProgressWhenThePlayerChangesBetweenThem)
{
    SignUpNearAndFar();
    Do("currency Gems 7000"); // less than a minute after the last upload
    for (const auto& [name, timeline, gems] : {std::tuple("near", 2, 1000), {"far", 5, 7000}}) {
        Result(SignInWithEmail(contexts(), name + std::string("@pebble.example"), "secret"));
        Restart();
        EXPECT_EQ(game().currentTimeLine(), timeline);
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), gems);
    }
}

/// Otherwise the question would come in the other account, and either answer would take something from one of them.
TEST_F(AccountTest, TwoDevicesProgressIsSettledBeforeThePlayerChangesToAnotherAccount)
{
    SignUpNearAndFar();
    const std::string far = UserId(), changes = R"("LastChanges":{)";
    Do("currency Gems 50");
    std::string saved = CloudSavegame(far);
    // Adds a change by a device that this one has never heard of. The list lies in the outer
    // document, so its quotes aren't escaped. The new entry ends with a comma and therefore needs
    // at least one other entry behind it.
    saved.insert(saved.find(changes) + changes.size(), R"("other":"2026-01-05T10:00:00Z",)");
    host::WriteFile(dataFolder() / "cloud/SaveGames" / (far + ".json"), saved);
    host::WriteFile(dataFolder() / "cloud/ActiveSyncs" / (far + ".json"), R"({"DeviceId":"other","SavegameId":""})");

    // The task is kept instead of awaited, because it can't end before the player has answered the
    // question.
    const auto changed = SignInWithEmail(contexts(), "near@pebble.example", "secret");
    Await(*this, [&] { return IsVisible("CloudSaveConflictPopupUiView"); });
    EXPECT_EQ(UserId(), far);
    Run(75); // the next upload waits for the same answer
    Tap("CloudSaveConflictPopupUiView/CloseButton");
    EXPECT_EQ(Result(changed), SignInResult::Cancelled) << "it would be asked again there";
}

/// The answer would count there.
TEST_F(AccountTest, NobodyEntersAnotherAccountWhileAQuestionAboutThisOneIsOpen)
{
    SignUpNearAndFar();
    const std::string far = UserId();
    // An entity with this component is what counts as an open question, so no real conflict is
    // needed here.
    ui().CreateEntity().AddCloudSaveMetadata(std::make_shared<CloudSaveMetadata>()); // as the popup has it
    EXPECT_EQ(Result(SignInWithEmail(contexts(), "near@pebble.example", "secret")), SignInResult::Cancelled);
    EXPECT_EQ(UserId(), far);
}

// The first try gets into the near account but not to its progress, so the device still holds
// timeline 5 of the far one. The second try has to load timeline 2 and must not take the local
// progress for that of the near account.
TEST_F(AccountTest, ASecondTryToChangeAccountsLeavesTheOthersProgressAlone)
{
    const std::string near = SignUpNearAndFar();

    const auto change = [this] { return SignInWithEmail(contexts(), "near@pebble.example", "secret"); };
    const auto first = change();
    Await(*this, [&] {
        // The condition is asked in each frame, so the connection breaks right after the user has
        // changed and before the cloud save of the new account is read.
        if (UserId() == near) host::device().SetReachability(host::Reachability::None);
        return first.isOver();
    });
    EXPECT_EQ(first.result(), SignInResult::NoCloudSave);
    host::device().SetReachability(host::Reachability::Lan);
    EXPECT_EQ(Result(change()), SignInResult::SignedIn);
    Restart();
    EXPECT_EQ(game().currentTimeLine(), 2);
}

// An answer after 100 seconds comes later than the request's own timeout, so the change has to end
// by itself one second after that at the latest. The player is then where he was, with cloud save
// on.
TEST_F(AccountTest, WithoutAnAnswerThePlayerStaysInHisAccount)
{
    SignUp("near@pebble.example");
    host::outside().connection.secondsToAnswer = 100;
    const auto changed = SignInWithEmail(contexts(), "far@pebble.example", "secret");
    ASSERT_TRUE(RunUntil(host::HttpRequest().timeoutSeconds + 1, [&] { return changed.isOver(); }));
    EXPECT_EQ(changed.result(), SignInResult::Refused);
    EXPECT_TRUE(isCloudOn());
}

// The restart comes when the user is already the near one and the progress is still the far one's.
// The next start must notice this and offer the near account's progress, which gives timeline 2
// after one more restart.
TEST_F(AccountTest, AGameThatIsClosedWhileAccountsChangeLeavesTheOthersProgressAlone)
{
    const std::string near = SignUpNearAndFar();

    host::outside().connection.secondsToAnswer = 1;
    SignInWithEmail(contexts(), "near@pebble.example", "secret");
    ASSERT_TRUE(RunUntil(10, [&] { return UserId() == near; }));
    // Less than the second that an answer takes, so the next request is still under way when the
    // game closes.
    Run(0.3f);
    Restart();
    Run(1.5f);
    EXPECT_TRUE(IsOpen("RestartPopupUiView"));
    Restart();
    EXPECT_EQ(game().currentTimeLine(), 2);
}

// The sign-in goes on behind a battle, and the victory then changes the local progress. This is no
// longer what was uploaded to the far account, so the player is asked instead of losing it or
// putting it in the near account.
TEST_F(AccountTest, WhatIsEarnedWhileAccountsChangeDoesNotReplaceTheOthersProgress)
{
    SignUpNearAndFar();

    StartBattle();
    SignInWithEmail(contexts(), "near@pebble.example", "secret");
    Run(1);
    Fell(false); // its coins are in neither account
    Run(12);
    EXPECT_TRUE(IsVisible("CloudSaveConflictPopupUiView"));
}

TEST_F(AccountTest, ProgressThatWaitsForTheRestartStaysInItsAccount)
{
    const std::string near = SignUpNearAndFar();

    host::outside().connection.secondsToAnswer = 0.5f;
    SignInWithEmail(contexts(), "near@pebble.example", "secret");
    // Pending means that progress has been chosen and waits for the restart. Another change of
    // accounts is refused from then on, since the file that waits belongs to the near account.
    ASSERT_TRUE(RunUntil(5, [&] { return game().cloudSaveFeatureEntity()->isPending(); }));
    EXPECT_EQ(Result(SignInWithEmail(contexts(), "far@pebble.example", "secret")), SignInResult::Cancelled);
    Run(3);
    Restart();
    EXPECT_EQ(UserId(), near);
    EXPECT_EQ(game().currentTimeLine(), 2);
}

/// They would say that the e-mail or the password is wrong.
TEST_F(AccountTest, TheFormsCloseWhenARestartComesFirst)
{
    // Sets the state directly, as if chosen progress were waiting for its restart. A sign-in is
    // cancelled then, and the form has to close without treating this as a wrong password.
    game().cloudSaveFeatureEntity()->isPending(true);
    for (const std::string form : {"EmailLogInPopupUiView", "SignUpPopupUiView"}) {
        FillIn(*this, "pip@pebble.example", "secret", form);
        host::input().KeyDown({"Return"});
        Run(0.5f);
        EXPECT_FALSE(IsOpen(form) || IsOpen("AccountPopupUiView")) << form;
    }
}

// The upload with 7000 gems is still unanswered after half a second, when the amount becomes 7100.
// LogOut must notice the change and send again before the user leaves, or signing in later would
// bring back 7000.
TEST_F(AccountTest, WhatComesDuringASlowLogOutIsInTheCloud)
{
    SignUp("far@pebble.example");
    host::outside().connection.secondsToAnswer = 1;
    Do("currency Gems 7000");
    const auto loggedOut = LogOut(contexts());
    Run(0.5f);
    Do("currency Gems 7100");
    ASSERT_TRUE(RunUntil(5, [&] { return loggedOut.isOver(); }));
    Restart();
    Result(SignInWithEmail(contexts(), "far@pebble.example", "secret"));
    Restart();
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), 7100);
}

TEST_F(AccountTest, WhatComesDuringASlowChangeOfAccountsStaysInTheFormer)
{
    SignUpNearAndFar();
    const std::string far = UserId();
    host::outside().connection.secondsToAnswer = 1;
    const auto changed = SignInWithEmail(contexts(), "near@pebble.example", "secret");
    // The amounts change 0.5 and 1.5 seconds after the start, while answers take one second each.
    // The two changes therefore fall into different steps of the sign-in, and the later one must
    // also reach the far account.
    for (const char* gems : {"7000", "7100"}) {
        Run(0.5f);
        Do(std::string("currency Gems ") + gems);
        Run(0.5f);
    }
    ASSERT_TRUE(RunUntil(9, [&] { return changed.isOver(); }));
    EXPECT_NE(CloudSavegame(far).find("7100"), std::string::npos);
}

/// A failure turns cloud save off until the next start.
TEST_F(AccountTest, ProgressWithoutACopyGetsOneBeforeThePlayerChangesAccounts)
{
    SignUpNearAndFar();
    const std::string far = UserId();
    // Stands for an upload that failed earlier. Changing accounts has to send the 7000 gems
    // although cloud save is off at that moment.
    contexts().service.cloudSaveService()->DisableCloudSave();
    Do("currency Gems 7000");
    EXPECT_EQ(Result(SignInWithEmail(contexts(), "near@pebble.example", "secret")), SignInResult::SignedIn);
    EXPECT_NE(CloudSavegame(far).find("7000"), std::string::npos);
}

/// Another device would take it for older than its own progress.
TEST_F(AccountTest, AnUploadWaitsUntilAPurchaseIsDelivered)
{
    SignUp("far@pebble.example");
    ProductOf(game(), 3).isIapPurchase(true);
    Run(0.3f);
    Object("TestStoreView/Take").get<PrismButton>()->FakeClick(true);
    ASSERT_TRUE(RunUntil(1, [&] { return IsDeliveringPurchase(game()); }));
    // Asked for while the goods are being delivered. When this task is over, the delivery must be
    // too, so the upload can't have ended ahead of it.
    const auto uploaded = contexts().service.cloudSaveService()->UploadSavegameAsync();
    ASSERT_TRUE(RunUntil(3, [&] { return host::fileWriter().Wait(), uploaded.isOver(); }));
    EXPECT_FALSE(IsDeliveringPurchase(game()));
}

TEST_F(AccountTest, ATapOnTheHomeScreenDoesNotEndTheGameForANewProgress)
{
    SignUp("far@pebble.example");
    Do("timeline 5");
    Result(LogOut(contexts()));
    Restart();
    Run(1.5f);
    const auto signedIn = SignInWithEmail(contexts(), "far@pebble.example", "secret");
    ASSERT_TRUE(RunUntil(3, [&] { return host::fileWriter().Wait(), IsVisible("RestartPopupUiView"); }));
    Run(0.2f);
    const host::Vec2 quit = PlaceOf("RestartPopupUiView/RestartButton");
    Touch(quit, 1, {});
    EXPECT_FALSE(engine().isQuitting()) << "it had only just opened";
    Run(0.6f);
    Touch(quit, 1, {});
    EXPECT_TRUE(engine().isQuitting());
}

// The first purchase is made in a new game without an account and adds 1000 gems. The second is
// made while the account's progress waits for its restart. It must arrive there, on top of the 50
// gems saved before: 1050, without the first purchase, which was given up.
TEST_F(AccountTest, PurchaseArrivesInTheProgressThatTakesOver)
{
    const auto gems = [&] { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); };
    const auto buyAPotOfGems = [&] {
        int reports = 0;
        contexts().service.trackingService()->TrackInAppPurchase.Listen([&](const PrismProduct&) { ++reports; });
        ProductOf(game(), 3).isIapPurchase(true);
        Run(0.3f);
        Tap("TestStoreView/Take");
        Run(1);
        EXPECT_EQ(reports, 0);
        // The first restart may deliver the goods or load other progress. The second one shows
        // that nothing is delivered twice, since the callers compare exact amounts.
        for (int start = 0; start < 2; ++start) {
            Restart();
            Run(1);
        }
    };
    const double fresh = gems();
    SignUp("pip@pebble.example");
    Do("currency Gems 50");
    Do("timeline 2");
    Result(LogOut(contexts()));
    buyAPotOfGems();
    EXPECT_EQ(gems(), fresh + 1000);

    const auto signedIn = SignInWithEmail(contexts(), "pip@pebble.example", "secret");
    Run(1);
    Tap("CloudSavegame/Button"); // gives up the progress with the purchase
    Tap("CloudSaveConflictPopupUiView/LoadButton");
    Result(signedIn);
    ASSERT_TRUE(IsOpen("RestartPopupUiView"));
    buyAPotOfGems();
    EXPECT_EQ(gems(), 1050);
}

/// The other device brings the goods to its older progress just as that is given up.
TEST_F(AccountTest, PurchaseOnItsWayOutlivesAChangeOfDevice)
{
    SignUp("pip@pebble.example");
    Do("timeline 2");
    const auto second = LogInOnSecondDevice("pip@pebble.example");
    second->Quit();

    PayForGemsAndCrash();

    // The first start finds later progress in the cloud and asks for a restart; the second one
    // runs with it and has nothing more to ask. The 50 gems from the cloud and the 1000 from the
    // store make 1050.
    for (int start = 0; start < 2; ++start) {
        second->Restart(host::TimeSpan::Hours(1));
        second->RunToHomeScreen();
        second->Run(1);
        EXPECT_EQ(second->IsVisible("RestartPopupUiView"), start == 0);
    }
    EXPECT_EQ(GetCurrencyAmountOwned(second->game(), CurrencyType::Gems), 1050);
}

/// The goods come while the player is asked which progress to keep.
TEST_F(AccountTest, PurchaseOnItsWayOutlivesTheChoiceBetweenTwoDevices)
{
    SignUp("pip@pebble.example");
    Do("timeline 2");
    const auto second = LogInOnSecondDevice("pip@pebble.example");
    // Keeps the 700 gems away from the cloud. Both devices then have progress that the other
    // lacks, which leads to the question further down.
    second->Do("offline");
    second->Do("currency Gems 700");
    second->Quit();

    PayForGemsAndCrash();

    second->Restart(host::TimeSpan::Hours(1));
    second->RunToHomeScreen();
    second->Run(1.5f);
    second->Tap("CloudSavegame/Button");
    // Slows the cloud down only now, so that the goods and the loading of the chosen copy overlap.
    // The 700 gems are given up, and 50 + 1000 remain.
    host::outside().connection.secondsToAnswer = 0.5f;
    second->Tap("LoadButton");
    Await(*second, [&] { return second->IsVisible("RestartPopupUiView"); });
    second->Restart();
    second->RunToHomeScreen();
    second->Run(1);
    EXPECT_EQ(GetCurrencyAmountOwned(second->game(), CurrencyType::Gems), 1050);
}

// Asking for a second letter right away is refused, so the outbox holds exactly one. Its password
// logs in a single time, and the player's own password keeps working beside it.
TEST_F(AccountTest, AnEmailedPasswordWorksOnce)
{
    SignUp("pip@pebble.example");
    LogOutCurrentUser(contexts());
    FillIn(*this, "pip@pebble.example", "");
    for (const char* answer : {"No e-mail leaves", "NT: please wait"}) {
        Tap("ResetPasswordButton");
        Run(0.2f);
        EXPECT_TRUE(TextOf("EmailLogInPopupUiView/Errors").starts_with(answer));
    }
    const std::vector<fs::directory_entry> letters(fs::directory_iterator(dataFolder() / "outbox"), {});
    ASSERT_EQ(letters.size(), 1u);
    // The letter contains a password in plain text, so no other user of the computer may read the
    // file.
    EXPECT_EQ(letters[0].status().permissions(), fs::perms::owner_read | fs::perms::owner_write);
    // The password is the 16 characters after the first colon that is followed by an empty line.
    // The letter has to be declared first, since the second variable is cut out of it.
    const std::string letter = *host::ReadFile(letters[0]), password = letter.substr(letter.find(":\n\n") + 3, 16);

    EXPECT_TRUE(Result(LogInAsync(contexts(), "pip@pebble.example", password)));
    EXPECT_FALSE(Result(LogInAsync(contexts(), "pip@pebble.example", password)));
    EXPECT_TRUE(Result(LogInAsync(contexts(), "pip@pebble.example", "secret")));
}

// The clock moves past the time in which a log-in counts as recent. The refused attempt must leave
// the savegame and the board entry as they were; signing in again makes the deletion possible.
TEST_F(AccountTest, DeletingNeedsARecentLogInAndTakesEverything)
{
    Do("timeline 2");
    SignUp("pip@pebble.example");
    const std::string user = UserId();
    SetClock("2026-01-05T10:06:00Z");
    EXPECT_EQ(Result(DeleteAccount(contexts())), DeleteAccountResult::RequiresRecentLogin);
    EXPECT_NE(CloudSavegame(user), "");
    EXPECT_TRUE(IsOnBoards(user));

    Result(SignInWithEmail(contexts(), "pip@pebble.example", "secret"));
    EXPECT_EQ(Result(DeleteAccount(contexts())), DeleteAccountResult::Success);
    Restart();
    EXPECT_EQ(CloudSavegame(user), "");
    EXPECT_FALSE(IsOnBoards(user));
    EXPECT_EQ(game().currentTimeLine(), 0);
    EXPECT_FALSE(Result(LogInAsync(contexts(), "pip@pebble.example", "secret")));
}

TEST_F(AccountTest, CloudSaveFollowsTheAccountAtTheStart)
{
    // Uses the plain account call instead of the operation that SignUp() uses, so it is left to
    // the next start to turn cloud save on. Signing out below goes past the game in the same way.
    Result(SignUpAsync(contexts(), "pip@pebble.example", "secret"));
    Restart();
    Await(*this, [&] { return isCloudOn(); });

    host::outside().accounts.SignOut();
    Restart();
    Await(*this, [&] { return !isCloudOn(); });
}

TEST_F(AccountTest, EachProviderHasAProfileOfItsOwn)
{
    std::set<std::string> users;
    // Each provider is cancelled first and confirmed afterwards. A cancelled sheet leaves nobody
    // logged in, even after the previous provider's success, so the three cancelled passes add one
    // and the same id.
    for (const AuthProvider provider : {AuthProvider::Library, AuthProvider::Games, AuthProvider::Vendor})
        for (const bool isConfirmed : {false, true}) {
            auto signedIn = SignInWithProvider(contexts(), provider);
            Run(0.3f);
            Tap(isConfirmed ? "ProfileSheetUiView/ContinueButton" : "ProfileSheetUiView/CancelButton");
            EXPECT_EQ(Result(signedIn), isConfirmed ? SignInResult::SignedIn : SignInResult::Refused);
            EXPECT_EQ(contexts().app.isLoggedIn(), isConfirmed);
            EXPECT_EQ(lastAuthProvider() == provider, isConfirmed);
            users.insert(UserId());
        }
    EXPECT_EQ(users.size(), 4u) << "three accounts, and none";
    ExpectError("Could not log in user");
    EXPECT_FALSE(Result(SignInWithCredentialAsync(contexts(), {"Vendor", "profile-2.abc", "another nonce"})));
}

TEST_F(AccountTest, TheThirdVictoryRemindsOfTheAccount)
{
    for (int victories = 1; victories <= 3; ++victories) {
        EXPECT_FALSE(IsOpen("AccountPopupUiView"));
        // Puts the number of completed battles back before each round, so that it is the same in
        // all three and only the victories add up.
        SetBattlesCompleted(0);
        StartBattle();
        Fell(false);
        GoHome();
    }
    Run(1.5f);
    EXPECT_TRUE(IsVisible("ReminderDescription"));
    // Heights grow downwards: the lower edge of the terms button may at most touch the upper edge
    // of the battle button.
    const host::Rect terms = RectOnScreen(Object("AccountPopupUiView/TermsButton"));
    EXPECT_LE(terms.y + terms.h, RectOnScreen(Object("StartMatchButton")).y)
        << "taps meant for the battle button would open them";
    Tap("AccountPopupUiView/CloseButton");
    Restart();
    Run(0.5f);
    EXPECT_FALSE(IsOpen("AccountPopupUiView"));
}

} // namespace

#include "host/outside/outside.h"

#include "host/clock.h"
#include "host/data/crypto.h"
#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/guard.h"
#include "host/log.h"
#include "host/scene/tween.h"
#include "support/faults.h"

#include <gtest/gtest.h>

namespace {

using namespace host;

/// A device with all that `Outside` needs.
struct Phone {
    explicit Phone(const std::filesystem::path& data, const std::filesystem::path& cloud = {})
        : preferences(data / "preferences.json"),
          device(data, "en"),
          outside(data, true, cloud)
    {
        // The account test sets None later to provoke a network error, so the requests before it
        // need a connection from the start.
        device.SetReachability(Reachability::Lan);
    }
    void Run()
    {
        // One request may take several steps, each in a later frame, so a single update would not
        // be enough.
        for (int frame = 0; frame < 4; ++frame) {
            clock.Advance(1);
            tweens.Update(1, 1);
            // Waits for the file writer before the tasks are updated, so that the outcome does not
            // depend on how fast the disk is.
            writer.Wait();
            tasks.Update();
        }
    }
    template <class T>
    int CodeOf(const Task<T>& task)
    {
        // The frames come first because the task is usually still open when it is handed in.
        Run();
        try {
            // Throws the error the task ended with. Other types than the two below pass through to
            // the test, so a broken file is not mistaken for a code.
            task.result();
        } catch (const AccountError& error) {
            return error.code;
        } catch (const DocumentError& error) {
            return error.code;
        }
        // Stands for success, which is why tests compare with 0.
        return 0;
    }

    Log log;
    FileWriter writer;
    Preferences preferences;
    Device device;
    Clock clock{DateTime::Utc(2026, 1, 1)};
    Tweens tweens;
    Tasks tasks;
    // Stays last: members are built in this order and destroyed in reverse, so the parts above
    // exist for as long as this one does.
    Outside outside;
};

class OutsideTest : public testing::Test {
protected:
    // The folder must exist before a test builds its first Phone on it.
    OutsideTest() { std::filesystem::create_directories(folder.path); }
    const TempFolder folder;
};

TEST_F(OutsideTest, ConsentIsAskedOnceAndRemembered)
{
    // The second round builds a new Phone on the same folder, so it knows the answer of the first
    // just from the files.
    for (const bool again : {false, true}) {
        Phone phone(folder.path);
        ConsentPlatform& consent = phone.outside.consent;
        std::optional<ConsentPlatform::Ready> ready;
        consent.Initialise([&](const auto& status) { ready = status; }, [](const auto&) { FAIL(); });
        // The answer must not arrive within the call itself, but in a later frame.
        EXPECT_FALSE(ready);
        phone.Run();
        ASSERT_TRUE(ready);
        // Consent has to be collected in the first round alone; in the second the stored answer is
        // there and the first status is already true.
        EXPECT_EQ(ready->mustCollect, !again);
        ASSERT_EQ(ready->consents.size(), 6);
        EXPECT_EQ(ready->consents[0].Status, again);
        // Plays the user: accepts the first service and closes the layer at once, which calls the
        // function given to ShowFirstLayer.
        consent.show = [](ConsentPlatform::Layer layer) {
            layer.consents[0].Status = true;
            layer.close(layer.consents);
        };
        int closed = 0;
        consent.ShowFirstLayer([&](const auto& consents) { closed += consents[0].Status; });
        // Holds if that function was called once and with the accepted status.
        EXPECT_EQ(closed, 1);
    }
    Phone phone(folder.path);
    std::string reason;
    // Has to be set before Initialise, which then reports a reason instead of a status.
    phone.outside.consent.start = ConsentPlatform::Start::Fails;
    phone.outside.consent.Initialise([](const auto&) { FAIL(); }, [&](const std::string& text) { reason = text; });
    phone.Run();
    EXPECT_NE(reason, "");
    EXPECT_FALSE(phone.outside.consent.isInitialised());
}

TEST_F(OutsideTest, AccountsReportErrorCodesAndSurviveARestart)
{
    std::string id;
    {
        Phone phone(folder.path);
        Accounts& accounts = phone.outside.accounts;
        EXPECT_EQ(phone.CodeOf(accounts.SignIn("ann@home.org", "secret")), AccountError::NoSuchUser);
        EXPECT_EQ(phone.CodeOf(accounts.Create("../ann", "secret")), AccountError::InvalidAddress);
        EXPECT_EQ(phone.CodeOf(accounts.Create("ann@home.org", "secret")), 0);
        EXPECT_EQ(phone.CodeOf(accounts.Create("ann@home.org", "other")), AccountError::AddressTaken);
        EXPECT_EQ(phone.CodeOf(accounts.SignIn("ann@home.org", "other")), AccountError::WrongPassword);
        phone.device.SetReachability(Reachability::None);
        EXPECT_EQ(phone.CodeOf(accounts.SignIn("ann@home.org", "secret")), AccountError::Network);
        // Still Ann's account: the failed attempts to sign in did not sign her out.
        id = accounts.currentUser().value().Id;
    }
    // The first Phone has ended by now, so its files are complete. None of them may hold the
    // password as plain text.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path)) {
        if (!entry.is_regular_file()) continue;
        EXPECT_EQ(ReadFile(entry.path())->find("secret"), std::string::npos);
    }
    Phone phone(folder.path);
    Accounts& accounts = phone.outside.accounts;
    // The new Phone takes up the session without signing in again.
    EXPECT_EQ(accounts.currentUser().value().Id, id);
    accounts.SignOut();
    EXPECT_FALSE(accounts.currentUser());
    EXPECT_EQ(phone.CodeOf(accounts.SignInWith({"games", "ann"})), 0);
    EXPECT_NE(accounts.currentUser().value().Id, id);
    // Moves the clock on by a day, after which the last sign-in is too old for deleting an
    // account.
    phone.clock.SetUtcNow(DateTime::Utc(2026, 1, 2));
    EXPECT_EQ(phone.CodeOf(accounts.Delete()), AccountError::RecentLoginNeeded);
    EXPECT_EQ(phone.CodeOf(accounts.SignIn("ann@home.org", "secret")), 0);
    // Three entries that cannot be read as accounts: broken JSON, a folder and a link that leads
    // to itself. Delete has to get past them and still remove the right account.
    WriteFile(folder.path / "cloud/accounts/damaged.json", "{");
    std::filesystem::create_directory(folder.path / "cloud/accounts/of a network drive");
    std::filesystem::create_symlink("unreadable.json",
                                    folder.path / "cloud/accounts/unreadable.json"); // a link to itself
    EXPECT_EQ(phone.CodeOf(accounts.Delete()), 0);
    EXPECT_EQ(phone.CodeOf(accounts.SignIn("ann@home.org", "secret")), AccountError::NoSuchUser);
}

TEST_F(OutsideTest, EmailAddressesIgnoreCapitalLetters)
{
    Phone phone(folder.path);
    Accounts& accounts = phone.outside.accounts;
    const auto idAfterSignIn = [&](const char* email, const char* password) {
        // Signing out first makes sure that a failed attempt cannot return the id of the previous
        // user.
        accounts.SignOut();
        return phone.CodeOf(accounts.SignIn(email, password)) == 0 ? accounts.currentUser()->Id : "";
    };
    EXPECT_EQ(phone.CodeOf(accounts.Create("Pip@Home.org", "secret")), 0);
    const std::string id = accounts.currentUser()->Id;
    EXPECT_EQ(idAfterSignIn("pip@home.org", "secret"), id);
    EXPECT_EQ(idAfterSignIn("PIP@home.org", "secret"), id);
    EXPECT_EQ(phone.CodeOf(accounts.Create("pip@home.org", "other")), AccountError::AddressTaken);

    // Earlier versions kept an account for each spelling.
    const std::filesystem::path files = folder.path / "cloud/accounts";
    // An account is stored under the SHA-256 hash of its login, so the name of the file depends on
    // the exact spelling.
    const auto fileOf = [&](const char* login) { return files / (ToHex(Sha256(login)) + ".json"); };
    // Makes the account look like an old one, stored under a spelling with a capital letter.
    std::filesystem::rename(fileOf("pip@home.org"), fileOf("Pip@home.org"));
    // The lower-case address is free again after the renaming. From here on, the exact old
    // spelling has to lead to the old account and the lower-case one to the new.
    EXPECT_EQ(phone.CodeOf(accounts.Create("pip@home.org", "other")), 0);
    EXPECT_EQ(idAfterSignIn("Pip@home.org", "secret"), id);
    EXPECT_NE(idAfterSignIn("pip@home.org", "other"), id);
}

TEST_F(OutsideTest, AccountWithAPathAsItsIdIsRefused)
{
    Phone phone(folder.path);
    Accounts& accounts = phone.outside.accounts;
    EXPECT_EQ(phone.CodeOf(accounts.Create("ann@home.org", "secret")), 0);
    const std::string id = accounts.currentUser()->Id;
    accounts.SignOut();
    // There is one account so far, so the first entry is the right file.
    const std::filesystem::path file = *std::filesystem::directory_iterator(folder.path / "cloud/accounts");
    std::string account = *ReadFile(file);
    // Ids become parts of document paths such as "SaveGames/" + id, so one that leads out of the
    // folder must not be accepted from a file.
    WriteFile(file, account.replace(account.find(id), id.size(), "../../../elsewhere"));

    const Task<> signedIn = accounts.SignIn("ann@home.org", "secret");
    // CodeOf would not help here: it lets a DataError through, so the task is run and checked by
    // hand.
    phone.Run();
    EXPECT_THROW(signedIn.result(), DataError);
    EXPECT_FALSE(accounts.currentUser());
}

TEST_F(OutsideTest, OfTwoRequestsAtOnceOnlyOneSucceeds)
{
    Phone phone(folder.path);
    Accounts& accounts = phone.outside.accounts;
    // Both requests are made before a frame runs, so neither can see the finished result of the
    // other.
    const std::array created = {accounts.Create("ann@home.org", "secret"), accounts.Create("ann@home.org", "other")};
    // Success counts 0, so the sum is the code of the one that failed, whichever of the two that
    // is.
    EXPECT_EQ(phone.CodeOf(created[0]) + phone.CodeOf(created[1]), AccountError::AddressTaken);

    // The text of the letter is nothing but the placeholder, so the body consists of the password
    // alone.
    accounts.SendPasswordReset("ann@home.org", "{0}");
    phone.Run();
    const std::string letter = *ReadFile(*std::filesystem::directory_iterator(folder.path / "outbox"));
    // A blank line separates the head from the body, which begins with the 16 characters of the
    // password.
    const std::string password = letter.substr(letter.find("\n\n") + 2, 16);
    const std::array signedIn = {accounts.SignIn("ann@home.org", password), accounts.SignIn("ann@home.org", password)};
    // The password from the letter works for a single sign-in; the other attempt finds it used up.
    EXPECT_EQ(phone.CodeOf(signedIn[0]) + phone.CodeOf(signedIn[1]), AccountError::WrongPassword);
}

TEST_F(OutsideTest, OnlyTheActiveDeviceMayWriteTheSavegame)
{
    const std::filesystem::path cloud = folder.path / "cloud";
    // Builds the document that names the active device of a user.
    const auto sync = [](const Phone& phone) { return R"({"DeviceId":")" + phone.device.uniqueId + R"("})"; };
    std::string user;
    {
        Phone first(folder.path / "first", cloud);
        Documents& documents = first.outside.documents;
        // Nobody is signed in yet, so even reading is refused.
        EXPECT_EQ(first.CodeOf(documents.Read("SaveGames/someone")), DocumentError::PermissionDenied);
        EXPECT_EQ(first.CodeOf(first.outside.accounts.Create("ann@home.org", "secret")), 0);
        user = first.outside.accounts.currentUser()->Id;
        const Task<std::optional<std::string>> missing = documents.Read("ActiveSyncs/" + user);
        EXPECT_EQ(first.CodeOf(missing), 0);
        // A document that does not exist is no error: the task succeeds and holds no text.
        EXPECT_EQ(missing.result(), std::nullopt);
        // The device has to name itself as the active one before it may write the savegame.
        EXPECT_EQ(first.CodeOf(documents.Write("ActiveSyncs/" + user, sync(first))), 0);
        EXPECT_EQ(first.CodeOf(documents.Write("SaveGames/" + user, "1")), 0);
        EXPECT_EQ(first.CodeOf(documents.Read("SaveGames/someone")), DocumentError::PermissionDenied);
        // A path that leads out of its collection is an invalid argument, whoever asks.
        EXPECT_EQ(first.CodeOf(documents.Read("../" + user)), DocumentError::InvalidArgument);
    }
    Phone second(folder.path / "second", cloud);
    Documents& documents = second.outside.documents;
    EXPECT_EQ(second.CodeOf(second.outside.accounts.SignIn("ann@home.org", "secret")), 0);
    // The right user is not enough: the document still names the first device. Once the second has
    // entered itself, the same write goes through.
    EXPECT_EQ(second.CodeOf(documents.Write("SaveGames/" + user, "2")), DocumentError::PermissionDenied);
    EXPECT_EQ(second.CodeOf(documents.Write("ActiveSyncs/" + user, sync(second))), 0);
    EXPECT_EQ(second.CodeOf(documents.Write("SaveGames/" + user, "3")), 0);
    const Task<std::optional<std::string>> saved = documents.Read("SaveGames/" + user);
    second.Run();
    EXPECT_EQ(saved.result(), "3");
    // An empty document names no device, so the one that was active a moment ago is refused as
    // well.
    WriteFile(cloud / "ActiveSyncs" / (user + ".json"), "");
    EXPECT_EQ(second.CodeOf(documents.Write("SaveGames/" + user, "4")), DocumentError::PermissionDenied);
}

/// A savegame remembers the numbers of delivered purchases, also when it moves to another device.
TEST_F(OutsideTest, PurchaseNumbersAreUniqueOnAllDevices)
{
    std::set<int64_t> numbers;
    for (const int device : {1, 2}) {
        // Each device has a folder of its own and knows nothing of the other, so a plain count
        // from 1 would give the same numbers twice.
        Phone phone(folder.path / std::to_string(device));
        // The two clocks are a day apart, as the purchases are not made at the same moment.
        phone.clock.SetUtcNow(DateTime::Utc(2026, 1, device));
        Store& store = phone.outside.store;
        store.Connect({Store::Product()});
        phone.Run();
        for (int i = 0; i < 2; ++i) store.Buy(0);
        phone.Run();
        for (const Store::Purchase& purchase : store.pending()) numbers.insert(purchase.Number);
    }
    // A set drops duplicates, so four entries mean that all four purchases have different numbers.
    EXPECT_EQ(numbers.size(), 4u);
}

TEST_F(OutsideTest, PurchasesOfTwoDevicesThatRunAtOnceAreKept)
{
    Phone phone(folder.path);
    const std::filesystem::path file = folder.path / "purchases.json";
    Store::Product pass, gems;
    pass.IapId = 1;
    pass.IsLasting = true;
    gems.IapId = 2;
    // Both stores use one file, like two running programs that share a folder.
    Store stores[]{{file, phone.outside.connection}, {file, phone.outside.connection}};
    for (Store& store : stores) store.Connect({pass, gems});
    phone.Run();
    stores[0].Buy(pass.IapId);
    phone.Run();
    // A confirmed purchase is no longer pending; the pass can then be found just through Restore.
    stores[0].Confirm(stores[0].pending().front().Number);
    // The second store connected before the pass was bought. Writing back merely what it knew then
    // would lose the pass and the purchase of the first store.
    for (Store& store : stores) store.Buy(gems.IapId);
    phone.Run();

    Store next(file, phone.outside.connection);
    next.Connect({pass, gems});
    phone.Run();
    // Both gems are still unconfirmed, one from each store.
    EXPECT_EQ(next.pending().size(), 2u);
    const Task<std::vector<int32_t>> restored = next.Restore();
    phone.Run();
    // Restore returns lasting products that were bought, so the pass is in it and the gems are
    // not.
    EXPECT_EQ(restored.result(), std::vector{pass.IapId});
}

TEST_F(OutsideTest, EventsAndErrorsAreWrittenAsText)
{
    using enum std::filesystem::perms;
    {
        Phone phone(folder.path);
        phone.outside.analytics.LogEvent("evolve", {{"AgeId", 1}, {"Value", 0.5}, {"Name", "clay"}});
        phone.outside.crashReporter.SetKey("Age", "clay");
        // The same line is logged twice but has to appear once in the report below.
        for (int i = 0; i < 2; ++i) phone.outside.crashReporter.Log("battle begins");
        ExpectError("lost");
        for (int frame = 0; frame < 2; ++frame) Guarded([] { throw std::runtime_error("lost"); });
    }
    EXPECT_NE(ReadFile(folder.path / "events.txt")->find(R"(analytics evolve AgeId=1 Value=0.5 Name="clay")"),
              std::string::npos);
    // Reports are for the owner alone; group and others get no access. The call finds its function
    // through the namespace of the path.
    EXPECT_EQ(status(folder.path / "crash_reports.txt").permissions(), owner_read | owner_write);
    EXPECT_TRUE(ReadFile(folder.path / "crash_reports.txt")
                    ->ends_with("std::runtime_error: lost\n    Age: clay\n    | battle begins\n"));
}

TEST_F(OutsideTest, ACrashReportNamesTheFunction)
{
    Phone phone(folder.path);
    // The statement runs in a child process, since it ends the program. The process still has to
    // die of SIGABRT, so reporting must not swallow the signal.
    EXPECT_EXIT((phone.outside.crashReporter.ReportSignals(), std::abort()), testing::KilledBySignal(SIGABRT), "");
    // Looks for the name of the function followed by an offset. Without a file the empty text
    // makes the check fail instead of reading a missing value.
    EXPECT_NE(ReadFile(folder.path / "crash_reports.txt").value_or("").find("(abort+0x"), std::string::npos);
}

TEST_F(OutsideTest, RemoteValuesCountOnceTheyAreActivated)
{
    Phone phone(folder.path);
    RemoteConfig& config = phone.outside.remoteConfig;
    config.SetDefaults({{"Days", "1"}, {"Version", "1.0"}});
    WriteFile(folder.path / "cloud" / "remote_config.json", R"({"Days": 30})");
    config.Fetch();
    phone.Run();
    EXPECT_EQ(config.lastStatus(), RemoteConfig::FetchStatus::Success);
    // Fetched values are kept aside, so nothing changes in the middle of a session.
    EXPECT_EQ(config.GetText("Days"), "1");
    config.Activate();
    // The number 30 from the JSON is handed out as text.
    EXPECT_EQ(config.GetText("Days"), "30");
    // The fetched file does not mention this key, so its default remains. A key with neither a
    // value nor a default throws.
    EXPECT_EQ(config.GetText("Version"), "1.0");
    EXPECT_THROW(config.GetText("Other"), std::out_of_range);
}

} // namespace

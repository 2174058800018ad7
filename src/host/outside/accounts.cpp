/*
 * Keeps each account as a JSON file in one folder, named by a hash of the login, and holds the
 * signed-in user in memory and in the preferences. A request first awaits Reach, then finds its
 * file through FileOf or FileOfAddress, and hashes a password on a thread of its own. Signing in
 * by any route ends in Enter, which stores the user; SignOut undoes that. Failures that the player
 * can cause are thrown as AccountError out of the awaited task.
 */
#include "host/outside/accounts.h"

#include "host/clock.h"
#include "host/data/crypto.h"
#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/data/record.h"
#include "host/engine.h"
#include "host/language/format.h"
#include "host/outside/connection.h"
#include "host/outside/outbox.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

namespace host {

namespace {

constexpr const char* kUserKey = "Account";
const TimeSpan kRecent = TimeSpan::Minutes(5);

// What one file holds. The login isn't in it: only the file's name, a hash, tells whose it is.
struct Account {
    std::string Id;
    std::string Salt; // in Base64, like the hash
    std::string PasswordHash;
    std::string OneTimeHash = {}; // of the password in the last letter, until it is used
    void Describe(Fields& f)
    {
        f("Id", Id)("Salt", Salt)("PasswordHash", PasswordHash)("OneTimeHash", OneTimeHash, "");
    }
};

// An account made by SignInWith keeps the empty PasswordHash, which no password matches, as a
// computed hash is never empty.
Account newAccount() { return {newGuid(), ToBase64(SecretBytes(16)), {}}; }

AccountUser UserOf(const Account& account, std::optional<std::string> email)
{
    // The token depends only on the id and the salt, so it is the same at each sign-in to this
    // account.
    return {account.Id, std::move(email), false, account.Id + "." + ToHex(Sha256("token " + account.Salt))};
}

bool IsSameHash(const std::string& a, const std::string& b)
{
    // CRYPTO_memcmp takes equally long wherever the bytes differ. It reads a.size() bytes of both,
    // so the sizes must be compared first; that also keeps an empty OneTimeHash from matching.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string HashOf(const std::string& password, const std::string& salt)
{
    std::string hash(32, '\0');
    // The salt goes in as its Base64 text, not decoded. Stored hashes match only while the rounds,
    // the digest and the length stay as they are.
    PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                      int(salt.size()), 100'000, EVP_sha256(), int(hash.size()),
                      reinterpret_cast<unsigned char*>(hash.data()));
    return ToBase64(hash);
}

/// Hashing takes as long as some frames.
Task<std::string> HashOnThread(std::string password, std::string salt)
{
    const Completion<std::string> completion;
    // The thread works on copies of the password and the salt. Its destructor joins, so the thread
    // never outlives this coroutine.
    std::jthread thread([=] { completion.Complete(HashOf(password, salt)); });
    if (!Engine::exists() || engine().options().scripted) thread.join(); // scripted frames don't wait for it
    auto hash = completion.task();
    co_return std::move(co_await hash);
}

void CheckAddress(std::string_view email)
{
    const size_t at = email.find('@');
    if (at == 0 || at == email.npos || email.find('.', at) == email.npos || email.ends_with('.') ||
        email.find(' ') != email.npos)
        throw AccountError(AccountError::InvalidAddress);
}

std::string InLowerCase(std::string address)
{
    for (char& c : address)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return address;
}

/// The id is checked: others may write in the shared folder, and it names the files of the player's savegame.
std::optional<Account> Read(const std::filesystem::path& file)
{
    const std::optional<std::string> text = ReadFile(file);
    if (!text) return {};
    Account account;
    FromJson(*text, account);
    // Thrown as DataError, not as "no account": otherwise Create would overwrite a damaged file.
    if (!IsGuid(account.Id)) throw DataError(file.string() + " holds no account: its id is no GUID");
    return account;
}

Account Existing(const std::filesystem::path& file)
{
    if (std::optional<Account> account = Read(file)) return std::move(*account);
    throw AccountError(AccountError::NoSuchUser);
}

bool IsAccountOf(const std::filesystem::path& file, std::string_view userId)
{
    try {
        const std::optional<Account> account = Read(file);
        return account && account->Id == userId;
    } catch (const std::exception&) { // damaged, locked or a folder: not the account that the player has signed in with
        return false;
    }
}

} // namespace

void AccountUser::Describe(Fields& f) { f("Id", Id)("Email", Email)("IsAnonymous", IsAnonymous)("IdToken", IdToken); }

std::filesystem::path Accounts::FileOf(std::string_view login) const
{
    return folder_ / (ToHex(Sha256(login)) + ".json"); // whatever a player types, it names a file in here
}

std::filesystem::path Accounts::FileOfAddress(const std::string& email) const
{
    const std::filesystem::path asTyped = FileOf(email);
    return std::filesystem::exists(asTyped) ? asTyped : FileOf(InLowerCase(email));
}

const std::optional<AccountUser>& Accounts::currentUser()
{
    // The preferences are read once, at the first call, unless Enter or SignOut has settled the
    // user before.
    if (!std::exchange(isKnown_, true)) {
        user_ = preferences().GetRecord<std::optional<AccountUser>>(kUserKey).value_or(std::nullopt);
        if (user_ && !IsGuid(user_->Id)) user_.reset();
    }
    return user_;
}

Task<> Accounts::Reach() const
{
    auto reached = connection_.Reach();
    if (!co_await reached) throw AccountError(AccountError::Network);
}

void Accounts::Enter(AccountUser user)
{
    // The callers have already written their files here. When the answer is lost, Create fails
    // with Network although the account exists, and a second try gets AddressTaken.
    if (!connection_.bringsAnswers()) throw AccountError(AccountError::Network);
    isKnown_ = true;
    user_ = std::move(user);
    signedInAt_ = clock().utcNow();
    preferences().Set(kUserKey, ToJson(*user_));
    preferences().Flush();
}

// While a password is hashed, another request may change the account: files are read again after it.

Task<> Accounts::Create(std::string email, std::string password)
{
    auto reached = Reach();
    co_await reached;
    CheckAddress(email);
    Account account = newAccount();
    auto hash = HashOnThread(std::move(password), account.Salt);
    account.PasswordHash = co_await hash;
    const std::filesystem::path file = FileOfAddress(email);
    // Nothing is awaited between this check and the write, so no other task on this thread can
    // take the address in between.
    if (Read(file)) throw AccountError(AccountError::AddressTaken);
    WriteFile(file, ToJson(account));
    Enter(UserOf(account, email));
}

Task<> Accounts::SignIn(std::string email, std::string password)
{
    auto reached = Reach();
    co_await reached;
    CheckAddress(email);
    const std::filesystem::path file = FileOfAddress(email);
    auto hashed = HashOnThread(std::move(password), Existing(file).Salt);
    const std::string& hash = co_await hashed;
    Account account = Existing(file);
    // The one-time password is tried first and its hash is cleared on disk before Enter, so it
    // works once. PasswordHash stays untouched.
    if (IsSameHash(hash, account.OneTimeHash)) {
        account.OneTimeHash.clear();
        WriteFile(file, ToJson(account));
    } else if (!IsSameHash(hash, account.PasswordHash)) {
        throw AccountError(AccountError::WrongPassword);
    }
    Enter(UserOf(account, email));
}

Task<> Accounts::SignInWith(Credential credential)
{
    auto reached = Reach();
    co_await reached;
    // Without a nonce the token must be the bare profile: "7" passes, "7.x" doesn't. With one it
    // must be "7." and the hex SHA-256 of the nonce.
    const std::string profile = credential.token.substr(0, credential.token.find('.'));
    const std::string binding = credential.rawNonce.empty() ? "" : "." + ToHex(Sha256(credential.rawNonce));
    if (profile.empty() || credential.token != profile + binding) throw AccountError(AccountError::InvalidCredential);
    const std::filesystem::path file = FileOf(credential.provider + ":" + profile);
    std::optional<Account> account = Read(file);
    if (!account) WriteFile(file, ToJson(account.emplace(newAccount())));
    Enter(UserOf(*account, {}));
}

Task<> Accounts::SendPasswordReset(std::string email, std::string letter)
{
    auto reached = Reach();
    co_await reached;
    CheckAddress(email);
    const std::filesystem::path file = FileOfAddress(email);
    const std::string password = ToHex(SecretBytes(8));
    // Hashed with the account's own salt, so that SignIn can compare one hash with both stored
    // ones.
    auto hashed = HashOnThread(password, Existing(file).Salt);
    const std::string& hash = co_await hashed;
    Account account = Existing(file);
    // Replaces the hash of an earlier letter, whose password ends with it. It is saved before the
    // letter is posted.
    account.OneTimeHash = hash;
    WriteFile(file, ToJson(account));
    outbox_.Post("password", email, Format(letter, password));
}

Task<> Accounts::Reload()
{
    auto reached = Reach();
    co_await reached;
    // Checks only that somebody is signed in; the account's file isn't read.
    if (!currentUser()) throw AccountError(AccountError::NoSuchUser);
}

Task<> Accounts::Delete()
{
    auto reached = Reach();
    co_await reached;
    if (!currentUser()) throw AccountError(AccountError::NoSuchUser);
    // Only Enter sets signedInAt_, so a user restored from the preferences has no recent sign-in.
    // Exactly five minutes still pass.
    if (clock().utcNow() - signedInAt_ > kRecent) throw AccountError(AccountError::RecentLoginNeeded);
    // The user's login can't be relied on to find the file, as platform users have no address, so
    // the whole folder is searched by id.
    for (const auto& entry : std::filesystem::directory_iterator(folder_))
        if (IsAccountOf(entry.path(), user_->Id)) std::filesystem::remove(entry.path());
    // Must come before SignOut, which clears user_ and the id with it.
    if (onDeleted) onDeleted(user_->Id);
    SignOut();
}

void Accounts::SignOut()
{
    // Keeps currentUser from reading the preferences afterwards.
    isKnown_ = true;
    user_.reset();
    preferences().Remove(kUserKey);
    preferences().Flush();
}

} // namespace host

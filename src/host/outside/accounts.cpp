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

Account newAccount() { return {newGuid(), toBase64(secretBytes(16)), {}}; }

AccountUser userOf(const Account& account, std::optional<std::string> email)
{
    return {account.Id, std::move(email), false, account.Id + "." + toHex(sha256("token " + account.Salt))};
}

bool isSameHash(const std::string& a, const std::string& b)
{
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string hashOf(const std::string& password, const std::string& salt)
{
    std::string hash(32, '\0');
    PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                      int(salt.size()), 100'000, EVP_sha256(), int(hash.size()),
                      reinterpret_cast<unsigned char*>(hash.data()));
    return toBase64(hash);
}

/// Hashing takes as long as some frames.
Task<std::string> HashOnThread(std::string password, std::string salt)
{
    const Completion<std::string> completion;
    std::jthread thread([=] { completion.Complete(hashOf(password, salt)); });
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

std::string inLowerCase(std::string address)
{
    for (char& c : address)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return address;
}

/// The id is checked: others may write in the shared folder, and it names the files of the player's savegame.
std::optional<Account> read(const std::filesystem::path& file)
{
    const std::optional<std::string> text = readFile(file);
    if (!text) return {};
    Account account;
    FromJson(*text, account);
    if (!isGuid(account.Id)) throw DataError(file.string() + " holds no account: its id is no GUID");
    return account;
}

Account existing(const std::filesystem::path& file)
{
    if (std::optional<Account> account = read(file)) return std::move(*account);
    throw AccountError(AccountError::NoSuchUser);
}

bool isAccountOf(const std::filesystem::path& file, std::string_view userId)
{
    try {
        const std::optional<Account> account = read(file);
        return account && account->Id == userId;
    } catch (const std::exception&) { // damaged, locked or a folder: not the account that the player has signed in with
        return false;
    }
}

} // namespace

void AccountUser::Describe(Fields& f) { f("Id", Id)("Email", Email)("IsAnonymous", IsAnonymous)("IdToken", IdToken); }

std::filesystem::path Accounts::fileOf(std::string_view login) const
{
    return folder_ / (toHex(sha256(login)) + ".json"); // whatever a player types, it names a file in here
}

std::filesystem::path Accounts::fileOfAddress(const std::string& email) const
{
    const std::filesystem::path asTyped = fileOf(email);
    return std::filesystem::exists(asTyped) ? asTyped : fileOf(inLowerCase(email));
}

const std::optional<AccountUser>& Accounts::currentUser()
{
    if (!std::exchange(isKnown_, true)) {
        user_ = preferences().getRecord<std::optional<AccountUser>>(kUserKey).value_or(std::nullopt);
        if (user_ && !isGuid(user_->Id)) user_.reset();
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
    if (!connection_.bringsAnswers()) throw AccountError(AccountError::Network);
    isKnown_ = true;
    user_ = std::move(user);
    signedInAt_ = clock().utcNow();
    preferences().Set(kUserKey, toJson(*user_));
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
    const std::filesystem::path file = fileOfAddress(email);
    if (read(file)) throw AccountError(AccountError::AddressTaken);
    WriteFile(file, toJson(account));
    Enter(userOf(account, email));
}

Task<> Accounts::SignIn(std::string email, std::string password)
{
    auto reached = Reach();
    co_await reached;
    CheckAddress(email);
    const std::filesystem::path file = fileOfAddress(email);
    auto hashed = HashOnThread(std::move(password), existing(file).Salt);
    const std::string& hash = co_await hashed;
    Account account = existing(file);
    if (isSameHash(hash, account.OneTimeHash)) {
        account.OneTimeHash.clear();
        WriteFile(file, toJson(account));
    } else if (!isSameHash(hash, account.PasswordHash)) {
        throw AccountError(AccountError::WrongPassword);
    }
    Enter(userOf(account, email));
}

Task<> Accounts::SignInWith(Credential credential)
{
    auto reached = Reach();
    co_await reached;
    const std::string profile = credential.token.substr(0, credential.token.find('.'));
    const std::string binding = credential.rawNonce.empty() ? "" : "." + toHex(sha256(credential.rawNonce));
    if (profile.empty() || credential.token != profile + binding) throw AccountError(AccountError::InvalidCredential);
    const std::filesystem::path file = fileOf(credential.provider + ":" + profile);
    std::optional<Account> account = read(file);
    if (!account) WriteFile(file, toJson(account.emplace(newAccount())));
    Enter(userOf(*account, {}));
}

Task<> Accounts::SendPasswordReset(std::string email, std::string letter)
{
    auto reached = Reach();
    co_await reached;
    CheckAddress(email);
    const std::filesystem::path file = fileOfAddress(email);
    const std::string password = toHex(secretBytes(8));
    auto hash = HashOnThread(password, existing(file).Salt);
    co_await hash;
    Account account = existing(file);
    account.OneTimeHash = hash.result();
    WriteFile(file, toJson(account));
    outbox_.Post("password", email, format(letter, password));
}

Task<> Accounts::Reload()
{
    auto reached = Reach();
    co_await reached;
    if (!currentUser()) throw AccountError(AccountError::NoSuchUser);
}

Task<> Accounts::Delete()
{
    auto reached = Reach();
    co_await reached;
    if (!currentUser()) throw AccountError(AccountError::NoSuchUser);
    if (clock().utcNow() - signedInAt_ > kRecent) throw AccountError(AccountError::RecentLoginNeeded);
    for (const auto& entry : std::filesystem::directory_iterator(folder_))
        if (isAccountOf(entry.path(), user_->Id)) std::filesystem::remove(entry.path());
    if (onDeleted) onDeleted(user_->Id);
    SignOut();
}

void Accounts::SignOut()
{
    isKnown_ = true;
    user_.reset();
    preferences().Remove(kUserKey);
    preferences().Flush();
}

} // namespace host

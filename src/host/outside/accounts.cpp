#include "host/outside/accounts.h"

#include "host/clock.h"
#include "host/data/crypto.h"
#include "host/data/files.h"
#include "host/data/preferences.h"
#include "host/data/record.h"
#include "host/device.h"
#include "host/log.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

namespace host {

namespace {

constexpr const char* kUserKey = "Account";
const TimeSpan kRecent = TimeSpan::Minutes(5);

struct Account {
    std::string Id;
    std::string Salt; // as is the hash: Base64
    std::string PasswordHash;
    void Describe(Fields& f) { f("Id", Id)("Salt", Salt)("PasswordHash", PasswordHash); }
};

std::string hashOf(std::string_view password, std::string_view salt)
{
    std::string hash(32, '\0');
    PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                      int(salt.size()), 100'000, EVP_sha256(), int(hash.size()),
                      reinterpret_cast<unsigned char*>(hash.data()));
    return toBase64(hash);
}

bool isAddress(std::string_view email)
{
    const size_t at = email.find('@');
    return at != 0 && at != email.npos && email.find('.', at) != email.npos && !email.ends_with('.') &&
           email.find(' ') == email.npos;
}

void CheckNetwork()
{
    if (device().reachability() == Reachability::None) throw AccountError(AccountError::Network);
}

std::optional<Account> read(const std::filesystem::path& file)
{
    const std::optional<std::string> text = readFile(file);
    if (!text) return {};
    Account account;
    FromJson(*text, account);
    return account;
}

} // namespace

void AccountUser::Describe(Fields& f) { f("Id", Id)("Email", Email)("IsAnonymous", IsAnonymous); }

std::filesystem::path Accounts::fileOf(std::string_view login) const
{
    return folder_ / (toHex(sha256(login)) + ".json"); // whatever a player types, it names a file in here
}

const std::optional<AccountUser>& Accounts::currentUser()
{
    if (!std::exchange(isKnown_, true) && preferences().has(kUserKey)) FromJson(preferences().getText(kUserKey), user_);
    return user_;
}

void Accounts::Enter(AccountUser user)
{
    isKnown_ = true;
    user_ = std::move(user);
    signedInAt_ = clock().utcNow();
    preferences().Set(kUserKey, toJson(*user_));
    preferences().Flush();
}

Task<> Accounts::Create(std::string email, std::string password)
{
    co_await nextFrame();
    CheckNetwork();
    if (!isAddress(email)) throw AccountError(AccountError::InvalidAddress);
    if (read(fileOf(email))) throw AccountError(AccountError::AddressTaken);
    const std::string salt = toBase64(secretBytes(16));
    const Account account{newGuid(), salt, hashOf(password, salt)};
    WriteFile(fileOf(email), toJson(account));
    Enter({account.Id, email});
}

Task<> Accounts::SignIn(std::string email, std::string password)
{
    co_await nextFrame();
    CheckNetwork();
    if (!isAddress(email)) throw AccountError(AccountError::InvalidAddress);
    const std::optional<Account> account = read(fileOf(email));
    if (!account) throw AccountError(AccountError::NoSuchUser);
    const std::string hash = hashOf(password, account->Salt);
    if (hash.size() != account->PasswordHash.size() ||
        CRYPTO_memcmp(hash.data(), account->PasswordHash.data(), hash.size()) != 0)
        throw AccountError(AccountError::WrongPassword);
    Enter({account->Id, email});
}

Task<> Accounts::SignInWith(std::string provider, std::string userId)
{
    co_await nextFrame();
    CheckNetwork();
    const std::filesystem::path file = fileOf(provider + ":" + userId);
    std::optional<Account> account = read(file);
    if (!account) {
        account = Account{newGuid(), {}, {}};
        WriteFile(file, toJson(*account));
    }
    Enter({account->Id, {}});
}

Task<> Accounts::SendPasswordReset(std::string email)
{
    co_await nextFrame();
    CheckNetwork();
    if (!isAddress(email)) throw AccountError(AccountError::InvalidAddress);
    if (!read(fileOf(email))) throw AccountError(AccountError::NoSuchUser);
    log().Info("A password reset was asked for; local accounts send no mail");
}

Task<> Accounts::Reload()
{
    co_await nextFrame();
    CheckNetwork();
    if (!currentUser()) throw AccountError(AccountError::NoSuchUser);
}

Task<> Accounts::Delete()
{
    co_await nextFrame();
    CheckNetwork();
    if (!currentUser()) throw AccountError(AccountError::NoSuchUser);
    if (clock().utcNow() - signedInAt_ > kRecent) throw AccountError(AccountError::RecentLoginNeeded);
    for (const auto& entry : std::filesystem::directory_iterator(folder_))
        if (const std::optional<Account> account = read(entry.path()); account && account->Id == user_->Id)
            std::filesystem::remove(entry.path());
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

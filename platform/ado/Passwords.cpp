/*
 * Checks and stores the passwords of logins. storePassword() keeps a new random salt and the slow
 * PBKDF2 hash; isPasswordOf() computes that hash again with the stored salt and compares. After
 * one success the process remembers a quick hash, so later connections skip the slow one.
 */
#include "ado/Passwords.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <QCryptographicHash>
#include <QHash>
#include <QThread>

#include "ado/Error.h"

namespace ado {

namespace {

// Not stored beside the hashes: with another number here the passwords stored so far would no
// longer match.
constexpr int rounds = 210'000;

QByteArray randomBytes(int count) {
    QByteArray out(count, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(out.data()), count) != 1)
        throw Error(tsql::NotReached, "系统不能提供随机数。");
    return out;
}

QByteArray hashed(const QString& password, const QByteArray& salt) {
    const QByteArray bytes = password.toUtf8();
    QByteArray out(32, '\0');
    PKCS5_PBKDF2_HMAC(bytes.constData(), int(bytes.size()),
                      reinterpret_cast<const unsigned char*>(salt.constData()), int(salt.size()), rounds,
                      EVP_sha256(), int(out.size()), reinterpret_cast<unsigned char*>(out.data()));
    return out;
}

bool equal(const QByteArray& a, const QByteArray& b) {
    // The sizes come first, as the comparison reads that many bytes from both. Its time doesn't
    // tell where they differ.
    return a.size() == b.size() && CRYPTO_memcmp(a.constData(), b.constData(), size_t(a.size())) == 0;
}

// Guessing takes its time.
bool refused() {
    QThread::msleep(1000);
    return false;
}

}  // namespace

bool isPasswordOf(Sqlite& files, const QString& user, const QString& password) {
    const Recordset found =
        files.direct("select salt,hash from main.\"~logins\" where name=? collate nocase", {user});
    if (found.RecordCount() == 0) {
        (void)hashed(password, "no such user");  // takes as long as a wrong password
        return refused();
    }
    const QByteArray salt = found.at(0).value(0).toByteArray(), hash = found.at(0).value(1).toByteArray();
    // A program opens several connections with one login; the slow hash is needed once.
    static const QByteArray secret = randomBytes(32);
    static QHash<QByteArray, QByteArray> proven;
    const QByteArray quick = QCryptographicHash::hash(secret + password.toUtf8(), QCryptographicHash::Sha256);
    // The key is the stored hash, so a changed password isn't found here and goes the slow way.
    if (proven.contains(hash)) return equal(proven[hash], quick) || refused();
    if (!equal(hashed(password, salt), hash)) return refused();
    proven[hash] = quick;
    return true;
}

void storePassword(Sqlite& files, const QString& user, const QString& password) {
    const QByteArray salt = randomBytes(16);
    files.direct("insert or replace into main.\"~logins\"(name,salt,hash) values(?,?,?)",
                 {user.toUpper(), salt, hashed(password, salt)});
}

}  // namespace ado

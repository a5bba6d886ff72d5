/*
 * Encrypts a file with a key made from a password, and decrypts it again, a piece at a time. Both
 * directions take their context from one function that derives the key and pass the text through
 * one loop. They differ in where salt and start value come from, and in whether the seal is
 * written or compared. When decrypting, text goes to the target object before the seal has been
 * compared, so finish() has to stay behind that comparison.
 */
#include "exchange/FileCipher.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <QFile>
#include <memory>

#include "files/NewFile.h"

namespace exchange {

namespace {

// Mark, salt, start value; then the text; then the seal that proves password and content (AES-256-GCM).
constexpr char mark[] = "SUITEFILE1";
// The terminating zero isn't counted, so the mark has 10 bytes and an encrypted file is 10 + 16 +
// 12 + 16 = 54 bytes longer than its text. The number of rounds isn't stored in the file: with
// another one, existing files can't be opened.
constexpr int markSize = sizeof mark - 1, saltSize = 16, startSize = 12, sealSize = 16, piece = 1 << 20,
              rounds = 210'000;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* bytes(QByteArray& data) {
    return reinterpret_cast<unsigned char*>(data.data());
}

Context cipher(const QString& password, QByteArray salt, QByteArray start, int encrypt) {
    const QByteArray text = password.toUtf8();
    QByteArray key(32, '\0');
    PKCS5_PBKDF2_HMAC(text.constData(), int(text.size()), bytes(salt), saltSize, rounds, EVP_sha256(),
                      int(key.size()), bytes(key));
    Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // GCM takes a start value of 12 bytes unless told otherwise, which is startSize.
    EVP_CipherInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, bytes(key), bytes(start), encrypt);
    return context;
}

// Carries "left" bytes through the cipher. False when the source can't be read.
bool convert(EVP_CIPHER_CTX* context, QFile& from, qint64 left, files::NewFile& to) {
    // When decrypting, "left" stops the loop just before the seal. An empty read while bytes are
    // still due means failure; without that test the loop wouldn't end.
    while (left > 0) {
        QByteArray in = from.read(qMin<qint64>(left, piece)), out(in.size(), '\0');
        int size = 0;
        if (in.isEmpty() || EVP_CipherUpdate(context, bytes(out), &size, bytes(in), int(in.size())) != 1)
            return false;
        to.write(out.left(size));
        left -= in.size();
    }
    return true;
}

}  // namespace

int F_EncryptFile(const QString& source, const QString& target, const QString& password) {
    QFile from(source);
    if (!from.open(QFile::ReadOnly)) return NoSource;
    QByteArray salt(saltSize, '\0'), start(startSize, '\0'), seal(sealSize, '\0');
    // GCM must not use a start value twice with the same key, so both are drawn anew for each
    // file.
    if (RAND_bytes(bytes(salt), saltSize) != 1 || RAND_bytes(bytes(start), startSize) != 1)
        throw std::runtime_error("不能产生随机数，文件没有加密。");
    files::NewFile to(target);
    to.write(mark + salt + start);
    const Context context = cipher(password, salt, start, 1);
    int rest = 0;
    if (!convert(context.get(), from, from.size(), to) ||
        EVP_CipherFinal_ex(context.get(), bytes(seal), &rest) != 1)
        return NoSource;
    // The seal exists only after EVP_CipherFinal_ex, so it is the last thing written.
    EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, sealSize, seal.data());
    to.write(seal);
    to.finish();
    return CipherDone;
}

int F_DecryptFile(const QString& source, const QString& target, const QString& password) {
    QFile from(source);
    if (!from.open(QFile::ReadOnly)) return NoSource;
    // Exactly 54 bytes leave 0, an empty text, which is valid; a shorter file gives a negative
    // size.
    const qint64 size = from.size() - markSize - saltSize - startSize - sealSize;
    if (size < 0 || from.read(markSize) != mark) return WrongPassword;
    const QByteArray salt = from.read(saltSize), start = from.read(startSize);
    files::NewFile to(target);
    const Context context = cipher(password, salt, start, 0);
    if (!convert(context.get(), from, size, to)) return NoSource;
    QByteArray seal = from.read(sealSize);
    int rest = 0;
    // The expected seal must be set before the final call, which compares it. GCM has no text left
    // by then, so "seal" merely lends its room.
    EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, int(seal.size()), seal.data());
    if (EVP_CipherFinal_ex(context.get(), bytes(seal), &rest) != 1) return WrongPassword;
    to.finish();
    return CipherDone;
}

}  // namespace exchange

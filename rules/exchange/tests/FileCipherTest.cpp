/*
 * Checks that a file comes back from encryption unchanged with the right password, and that
 * failures are told apart. The steps build on each other: the loop leaves the longest text in the
 * plain and the secret file, and the failures after it work on these two. One target holds a known
 * text all the while, which must still be there at the end.
 */
#include "exchange/FileCipher.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

using namespace exchange;

namespace {

QByteArray content(const QString& path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

void write(const QString& path, const QByteArray& bytes) {
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write(bytes);
}

TEST(FileCipherTest, OnlyThePasswordOpensTheFileAgain) {
    const QTemporaryDir folder;
    const QString plain = folder.path() + "/plain", secret = folder.path() + "/secret",
                  back = folder.path() + "/back";
    // Nothing at all, less than one cipher block, and a long text whose odd length fills no whole
    // number of blocks.
    for (const QByteArray& text : {QByteArray(), QByteArray("工资"), QByteArray(3'000'001, 'x')}) {
        write(plain, text);
        ASSERT_EQ(F_EncryptFile(plain, secret, "密码"), CipherDone);
        // Every text contains the empty one, so that case is left out.
        EXPECT_TRUE(text.isEmpty() || !content(secret).contains(text.left(8)));
        EXPECT_EQ(F_DecryptFile(secret, back, "密码"), CipherDone);
        EXPECT_EQ(content(back), text);
    }
    // A failure leaves the target as it was.
    write(back, "former");
    EXPECT_EQ(F_DecryptFile(secret, back, "wrong"), WrongPassword);
    QByteArray changed = content(secret);
    // One flipped bit must be noticed. The offset exists because the last text was the long one.
    changed[1000] = char(changed[1000] ^ 1);
    write(secret, changed);
    EXPECT_EQ(F_DecryptFile(secret, back, "密码"), WrongPassword);
    EXPECT_EQ(F_DecryptFile(plain, back, "密码"), WrongPassword);
    EXPECT_EQ(F_DecryptFile(folder.path() + "/none", back, "密码"), NoSource);
    EXPECT_THROW(F_EncryptFile(plain, folder.path() + "/none/x", "密码"), std::runtime_error);
    EXPECT_EQ(content(back), "former");
}

}  // namespace

#pragma once

#include <QString>

namespace exchange {

enum CipherResult { CipherDone = 0, NoSource = 1, WrongPassword = 3 };

// Encrypts a file with a password, and back. The target is written whole or not at all;
// what keeps it from being written is thrown.
int F_EncryptFile(const QString& source, const QString& target, const QString& password);
// WrongPassword also when the file was changed or isn't an encrypted one.
int F_DecryptFile(const QString& source, const QString& target, const QString& password);

}  // namespace exchange

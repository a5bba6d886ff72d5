/*
 * Sends forms to another office as text in an encrypted file, and receives them. Both ways the
 * plain text passes through a temporary folder that goes when the function ends. The constructor
 * of ReceivedForms decrypts, parses and checks, so an object exists only if each form in the file
 * was accepted. After that the caller can look for taken numbers, leave forms out and store the
 * rest.
 */
#include "exchange/FormPackage.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QTemporaryDir>

#include "exchange/FileCipher.h"
#include "exchange/Parcel.h"
#include "files/NewFile.h"
#include "forms/Catalogue.h"

namespace exchange {

namespace {

constexpr auto formHeading = "# 报表 1\n";
// 20 MiB, compared with the size of the encrypted file before anything is decrypted or read into
// memory.
constexpr qint64 longest = 20 << 20;  // of all forms that an office ever had

// Their users are known in one office only.
QString withoutUsers(QString text) {
    // Takes whole lines with their line break. The word must be followed by a blank or the line's
    // end: "用户 SA" goes, "用户名 x" stays.
    static const QRegularExpression users("^[ \\t]*(用户|用户组)([ \\t].*)?$\\n?",
                                          QRegularExpression::MultilineOption);
    return text.remove(users);
}

QString textOf(const QString& file, const QString& password) {
    QTemporaryDir folder;
    const QString plain = folder.filePath("forms.txt");
    if (QFile::exists(file) && QFileInfo(file).size() > longest) throw NoForms("报表包太大。");
    switch (F_DecryptFile(file, plain, password)) {
        case CipherDone: break;
        case WrongPassword: throw NoForms("密码不对，或者不是报表包。");
        default: refuse("不能读取文件：" + file);
    }
    QFile source(plain);
    if (!source.open(QFile::ReadOnly)) refuse("不能读取临时文件：" + source.errorString());
    const QString text = QString::fromUtf8(source.readAll());
    if (!text.startsWith(formHeading)) throw NoForms("文件中不是报表。");
    return text;
}

}  // namespace

void sendForms(ado::Connection& cn, const QVector<int>& codes, const QString& file, const QString& password) {
    QString all = formHeading;
    for (const int code : codes) all += withoutUsers(forms::formOf(cn, code).text) + "\n\n";
    QTemporaryDir folder;
    const QString plain = folder.filePath("forms.txt");
    files::writeFile(plain, all.toUtf8());
    if (F_EncryptFile(plain, file, password) != CipherDone) refuse("不能写报表包：" + file);
}

ReceivedForms::ReceivedForms(ado::Connection& cn, const QString& file, const QString& password) : cn_(cn) {
    // Users are removed here too, since the file may hold some all the same.
    const QString text = withoutUsers(textOf(file, password));
    try {
        forms_ = forms::parse(text);
    } catch (const std::exception&) {
        throw NoForms("文件中不是报表。");
    }
    QSet<int> codes;
    for (const forms::Form& form : forms_) {
        // A number that comes twice refuses the whole file: ownName() and leaveOut() go by the
        // number alone and couldn't tell the two forms apart.
        if (codes.contains(form.code) || form.code <= 0 ||
            (form.kind != forms::Kind::Registration && form.kind != forms::Kind::Roster))
            throw NoForms("文件中有不能接收的表。");
        codes << form.code;
        try {
            forms::check(cn, form);
        } catch (const std::exception& error) {
            refuse("本单位不能使用“" + form.name + "”，没有接收：" + QString::fromUtf8(error.what()));
        }
    }
}

QString ReceivedForms::ownName(int code) const {
    const ado::Recordset found = cn_.Execute("select description from rpt_class where rptcode=?", {code});
    if (found.RecordCount() == 0) return {};
    const QString name = found.row().text(0).trimmed();
    // An empty result means that the number is free, so a form without a name gets a substitute.
    return name.isEmpty() ? "（没有名称）" : name;
}

void ReceivedForms::leaveOut(int code) {
    std::erase_if(forms_, [&](const forms::Form& form) { return form.code == code; });
}

void ReceivedForms::store(const QString& user) {
    ado::Transaction all(cn_);
    // A copy, so that setting users leaves forms_ as it was received.
    for (forms::Form form : forms_) {
        // Only a free number gets users here. "sa" counts as SA, or the list would name the same
        // user twice.
        if (ownName(form.code).isEmpty())
            form.users =
                user.compare("SA", Qt::CaseInsensitive) == 0 ? QStringList{"SA"} : QStringList{"SA", user};
        forms::store(cn_, form);
    }
    all.commit();
}

}  // namespace exchange

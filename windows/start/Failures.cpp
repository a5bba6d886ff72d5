/*
 * Turns an exception into a sentence for the user. Failures other than database errors marked
 * isForMakers() keep their own text; for the rest, plainWords() collects the captions of the
 * fields named in the text and chooses a sentence by error number.
 */
#include "start/Failures.h"

#include <QRegularExpression>

#include "common/FieldModel.h"
#include "files/Log.h"

namespace start {

// Names of set tables ("A058A001") are longer.
static QStringList captionsIn(const QString& text, ado::Connection& cn) {
    // A letter and four digits that stand alone, in either case: "a0107" is found, and looked up
    // as "A0107".
    static const QRegularExpression name(R"(\b[A-Z]\d{4}\b)", QRegularExpression::CaseInsensitiveOption);
    QStringList out;
    files::tolerate("Captions", [&] {
        for (const QRegularExpressionMatch& each : name.globalMatch(text))
            if (const auto field = common::findField(cn, each.captured().toUpper()))
                out << "“" + field->caption + "”";
    });
    out.removeDuplicates();
    return out;
}

QString plainWords(const std::exception& failure, ado::Connection& cn) {
    const QString text = QString::fromUtf8(failure.what());
    const auto* error = dynamic_cast<const ado::Error*>(&failure);
    if (!error || !error->isForMakers()) return text;
    const QStringList fields = captionsIn(text, cn);
    const QString named = fields.join("、");
    switch (error->number()) {
        case tsql::MissingValue:
            return (fields.isEmpty() ? "有必须填写的内容" : named) + "没有填写，数据没有保存。";
        case tsql::DuplicateKey:  // some of the columns alone would say too much
            // Commas separate the columns: with one comma, two captions name them all (2 > 1);
            // with two commas they don't (2 > 2 fails), and the general sentence is used.
            return (fields.size() > text.count(',') ? "已有" + named + "相同" : "已有同样") +
                   "的记录，数据没有保存。请刷新后再做一次。";
        default:
            return fields.isEmpty()
                       ? "数据库不能完成这一步，数据没有改变。请刷新后再做一次；仍然不行时，请与系统管理员联系。"
                       : "数据库不能使用指标" + named + "，数据没有改变。请与系统管理员联系。";
    }
}

}  // namespace start

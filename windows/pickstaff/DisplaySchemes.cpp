/*
 * Keeps display schemes as rows of the table Rs_Pickstaff and offers the fields that they can be
 * made of. A scheme comes to be in two steps: AddScheme writes its name and description, and
 * SaveScheme then fills one of its two field lists at a time. No scheme is held in memory, so a
 * call sees what the table has at that moment.
 */
#include "pickstaff/DisplaySchemes.h"

#include <algorithm>

#include "common/FieldModel.h"

namespace pickstaff {

DisplaySchemes::DisplaySchemes(ado::Connection& cn, const QString& category, const common::Rights& rights)
    : cn_(cn), category_(category.toUpper()), rights_(rights) {
    // Units have no persons to show.
    if (!common::isId(category_) || !category_.startsWith('A')) category_ = "A001";
}

QVector<DisplayScheme> DisplaySchemes::all() const {
    QVector<DisplayScheme> out;
    for (const ado::Row row :
         cn_.Execute("select ModuleName,ModultText,FieldsScheme,[Order] from Rs_Pickstaff"))
        out << DisplayScheme{row.text(0), row.text(1), row.text(2), row.text(3)};
    return out;
}

bool DisplaySchemes::SchemeExists(const QString& name) const {
    return cn_.value("select ModuleName from Rs_Pickstaff where ModuleName=?", {name.trimmed()}).isValid();
}

void DisplaySchemes::AddScheme(const QString& name, const QString& description) {
    // The exception leaves the table as it was; names are compared without the blanks at their
    // ends, as they are stored.
    if (SchemeExists(name))
        throw std::runtime_error(("对不起，您所添加的" + name + "已经存在！").toStdString());
    cn_.Execute("insert into Rs_Pickstaff(ModuleName,ModultText) values(?,?)", {name.trimmed(), description});
}

void DisplaySchemes::DeleteScheme(const QString& name) {
    cn_.Execute("delete from Rs_Pickstaff where ModuleName=?", {name.trimmed()});
}

void DisplaySchemes::SaveScheme(const QString& name, Kind kind, const QString& fields) {
    // The column is one of two fixed names, since a parameter can stand for a value but not for a
    // column.
    const QString column = kind == Shown ? "FieldsScheme" : "[Order]";
    cn_.Execute("update Rs_Pickstaff set " + column + "=? where ModuleName=?", {fields, name});
}

QVector<FieldDefinition> DisplaySchemes::fields() const {
    QVector<FieldDefinition> out;
    for (const common::Field& field : common::readFields(cn_, {"A001", category_}, rights_))
        out << FieldDefinition{field.name, field.caption};
    std::ranges::sort(out, {}, &FieldDefinition::FieldName);
    return out;
}

const QVector<FieldDefinition>& DisplaySchemes::fixedFields() {
    static const QVector<FieldDefinition> fields = {
        {"B0110", "单位"}, {"E0122", "部门"}, {"A0101", "姓名"}, {"A0107", "性别"}};
    return fields;
}

bool DisplaySchemes::isFixed(const QString& field) {
    // "b0110" counts as fixed just as "B0110" does.
    return std::ranges::any_of(fixedFields(), [&](const FieldDefinition& fixed) {
        return fixed.FieldName.compare(field, Qt::CaseInsensitive) == 0;
    });
}

}  // namespace pickstaff

/*
 * Reads, stores and deletes named sort and group schemes of one category, each kind in its own
 * pair of tables: one for the names, one for the fields in their order. The two kinds share all
 * statements, and tablesOf() supplies the table and column names that differ. Since several users
 * work on the same tables, save() and remove() first ask isStored() whether the number still
 * belongs to the scheme they mean.
 */
#include "lists/Schemes.h"

#include "common/Names.h"

namespace lists {

namespace {

struct Tables {
    QString schemes, name, parts, detail;
};
// These names go into the SQL text itself, whereas values are bound as parameters. So they have to
// stay constants and must not come from input.
const Tables& tablesOf(Schemes::Kind kind) {
    static const Tables sorting{"rs_SORTNAME", "description", "rs_SORTITEM", "SORT"},
        grouping{"rs_groupname", "name", "rs_groupitem", "codeid"};
    return kind == Schemes::Sorting ? sorting : grouping;
}

}  // namespace

// Sorting takes fields of every type but memo, though categories beginning with C are limited to
// set B001. Grouping needs a coded field.
bool Schemes::takes(const common::Field& field) const {
    if (kind_ == Sorting)
        return field.type != common::Field::Memo && (!category_.startsWith('C') || field.set == "B001");
    // A department belongs to its unit; a list of units has each once.
    return field.isCoded() && field.name != "E0122" && !(field.set == "B001" && field.name == "B0110");
}

QString Schemes::textOf(const Scheme::Part& part) const {
    return kind_ == Grouping ? part.caption : (part.descending ? " ↓ " : " ↑ ") + part.caption;
}

QString Schemes::nameOf(const QVector<Scheme::Part>& parts) const {
    QStringList texts;
    for (const Scheme::Part& part : parts) texts << textOf(part);
    return texts.isEmpty() ? QString()
                           : "以 " + texts.join("、") + (kind_ == Sorting ? " 排序方式" : " 分组方式");
}

QVector<Scheme> Schemes::read(const common::Rights& rights) const {
    const Tables& t = tablesOf(kind_);
    QVector<Scheme> out;
    bool isAllowed = true;
    // Judges the scheme read last, once all its rows are through. With rows of schemes 3, 3, 5 it
    // runs on the first row of 3, where there's nothing to drop yet, then on the row of 5 to judge
    // 3, and after the loop to judge 5.
    const auto dropForbidden = [&] {
        if (!isAllowed) out.removeLast();
        isAllowed = true;
    };
    for (const ado::Row row : cn_.Execute(
             "select n.id,n." + t.name + " as name,i.setid,i.fieldname,i." + t.detail +
                 " as detail,s.Description from " + t.schemes + " n left join " + t.parts +
                 " i on i.id=n.id and i.typeid=n.typeid left join sr_sourceitem s on "
                 "s.SetId=i.setid and s.FieldName=i.fieldname where n.typeid=? order by n.id,i.order1",
             {category_})) {
        if (out.isEmpty() || out.last().id != row.integer("id")) {
            dropForbidden();
            out.append({int(row.integer("id")), row.text("name").trimmed(), {}});
        }
        const QString field = row.text("fieldname").trimmed().toUpper();
        // The left join gives a scheme without fields one row with an empty field name, so it
        // stays in the result with no parts. Fields beyond the limit are skipped before the rights
        // are looked at and can't forbid the scheme.
        if (field.isEmpty() || out.last().parts.size() == mostParts()) continue;
        Scheme::Part part{row.text("setid").trimmed(), field, row.text("Description").trimmed(), {}};
        if (field == "B0110") part.caption = "单位";
        if (part.caption.isEmpty()) part.caption = field;  // the dictionary has it no more
        if (kind_ == Sorting)
            part.descending = row.text("detail") == "1";
        else
            part.codeClass = row.text("detail").trimmed();
        // One forbidden field is enough to drop the whole scheme; a shortened one would arrange
        // the list differently under the same name.
        isAllowed = isAllowed && rights.T_Priv.has(part.set) && rights.seesField(part.set, field);
        out.last().parts << part;
    }
    dropForbidden();
    return out;
}

// Numbers of sort schemes aren't given twice below the greatest; those of grouping schemes fill gaps.
int Schemes::freeId() const {
    int id = 1;
    for (const ado::Row row : cn_.Execute(
             "select id from " + tablesOf(kind_).schemes + " where typeid=? order by id", {category_})) {
        // With 1, 2, 4 stored, grouping stops at 4 and answers 3, while sorting runs to the end
        // and answers 5. Without any rows both answer 1.
        if (kind_ == Grouping && row.integer(0) != id) break;
        id = int(row.integer(0)) + 1;
    }
    return id;
}

bool Schemes::isStored(int id, const QString& name) const {
    const Tables& t = tablesOf(kind_);
    const QVariant stored =
        cn_.value("select " + t.name + " from " + t.schemes + " where id=? and typeid=?", {id, category_});
    return stored.isValid() && stored.toString().trimmed() == name;
}

int Schemes::save(const Scheme& scheme, const QString& formerName) {
    const Tables& t = tablesOf(kind_);
    ado::Transaction transaction(cn_);
    // A new scheme has id 0 and no former name, so it normally gets a free number. So does a
    // changed one whose row is gone or bears another name by now, which keeps the other scheme
    // from being overwritten.
    const int id = isStored(scheme.id, formerName) ? scheme.id : freeId();
    cn_.Execute("delete from " + t.schemes + " where id=? and typeid=?", {id, category_});
    cn_.Execute("delete from " + t.parts + " where id=? and typeid=?", {id, category_});
    cn_.Execute("insert into " + t.schemes + "(id," + t.name + ",typeid) values(?,?,?)",
                {id, scheme.name, category_});
    std::vector<QVariantList> rows;
    // The size is read before the row is appended, so order1 runs 1, 2, 3; read() sorts by it.
    for (const Scheme::Part& part : scheme.parts)
        rows.push_back({id, int(rows.size()) + 1, part.set, part.field,
                        kind_ == Grouping ? part.codeClass : QString(part.descending ? "1" : "0"),
                        category_});
    cn_.WriteRows(
        "insert into " + t.parts + "(id,order1,setid,fieldname," + t.detail + ",typeid) values(?,?,?,?,?,?)",
        rows);
    transaction.commit();
    return id;
}

void Schemes::remove(const Scheme& scheme) {
    const Tables& t = tablesOf(kind_);
    ado::Transaction transaction(cn_);
    // The number may stand for somebody else's scheme by now. Then nothing is deleted, and the
    // caller isn't told.
    if (!isStored(scheme.id, scheme.name)) return;
    for (const QString& table : {t.schemes, t.parts})
        cn_.Execute("delete from " + table + " where id=? and typeid=?", {scheme.id, category_});
    transaction.commit();
}

}  // namespace lists

/*
 * Keeps forms and cards in the database as the text they were written in, and checks them before
 * they are stored. store() runs a Checker over the parsed form and then replaces the old rows
 * within one transaction, in mb_basicinfo for cards and in the rpt_ tables for the rest. formOf()
 * and cardOf() read the text back and parse it anew, so the text is what counts and the other
 * columns only describe it.
 */
#include "forms/Catalogue.h"

#include "common/Names.h"

namespace forms {

namespace {

using standards::Node;

// What stands in braces beside fields and names of the form's own. The arguments: at least, at most.
struct Function {
    int least, most;
};
const QHash<QString, Function>& functions() {
    static const QHash<QString, Function> all{
        {"若", {2, 3}}, {"空为", {2, 2}}, {"年", {1, 1}},   {"次月", {1, 1}},
        {"左", {2, 2}}, {"右", {2, 2}},   {"取整", {1, 1}}, {"日期", {2, 2}},
        {"岁", {1, 1}}, {"人数", {1, 1}}, {"合计", {1, 2}}, {"平均", {1, 2}},
    };
    return all;
}
const QStringList& words() {
    static const QStringList all{"今天", "单位",   "类别",     "序号",      "照片",
                                 "人数", "增资额", "工资合计", "原工资合计"};
    return all;
}
const QStringList amountWords{"项目", "金额", "原金额"};  // in a row for each amount

// Walks all formulas of a form and throws a Fault at the first thing it can't find. The
// constructor reads which sets and fields the form's categories have; run() then goes through the
// names and the rows. One object serves one run, because read_ is not reset.
class Checker {
  public:
    Checker(ado::Connection& cn, const Form& form) : form_(form) {
        fields_["B0110"] = form.isForUnits() ? "B001" : "A001";
        for (const ado::Row row :
             cn.Execute("select distinct setid,fieldname from sr_builtitem where typeid in ('" +
                        form.categories.join("','") + "')")) {
            // Trimmed and in capitals, as the lookups compare them.
            sets_[row.text(0).trimmed().toUpper()] = true;
            fields_[row.text(1).trimmed().toUpper()] = row.text(0).trimmed().toUpper();
        }
    }

    void run() {
        // Defined names are checked even when no cell uses them. isOfAmounts_ is still false here,
        // so a definition can't use 项目, 金额 or 原金额.
        for (const auto& [name, value] : form_.names.asKeyValueRange()) node(value, 0);
        for (const Row& row : form_.rows) {
            isOfAmounts_ = row.kind == Row::Amount;
            // A row has no place of its own, so its first cell tells the line.
            if (row.kind == Row::Record) set(row.set, row.cells[0].line, 1);
            for (const Cell& cell : row.cells) pieces(cell.pieces, cell);
        }
    }

  private:
    void set(const QString& id, int line, int column) const {
        if (!sets_.contains(id)) throw Fault(line, column, "这些类别没有指标集“" + id + "”。");
    }

    void pieces(const std::vector<Piece>& pieces, const Cell& cell) const {
        for (const Piece& piece : pieces) {
            // For a repeating piece this is the condition on its records, for others the value to
            // print.
            if (piece.value) node(*piece.value, 0);
            if (!piece.set.isEmpty()) set(piece.set, cell.line, cell.column);
            this->pieces(piece.parts, cell);
        }
    }

    void node(const Node& node, int depth) const {
        // Names are followed into their definitions, so 甲 = 乙 and 乙 = 甲 would go round forever.
        // Every step adds one to the depth, which ends it past 100.
        if (depth > 100) throw Fault(node.line, node.column, "“" + node.text + "”用到了它自己。");
        // Definitions are read again at each use. Twenty names that each use the one before twice
        // stay about 40 deep but come to over a million nodes, so depth alone is no limit.
        if (++read_ > most) throw Fault(node.line, node.column, "“" + node.text + "”这里的算式太多。");
        // An unknown field gives an empty set, so one comparison finds both a missing field and
        // one that belongs to another set.
        if (node.kind == Node::Field && fields_.value(node.text) != node.set)
            throw Fault(node.line, node.column, "没有指标“" + node.set + "." + node.text + "”。");
        if (node.kind == Node::Name) name(node, depth);
        if (node.kind == Node::Call) {
            const auto function = functions().constFind(node.text);
            if (function == functions().constEnd())
                throw Fault(node.line, node.column, "没有函数“" + node.text + "”。");
            const int given = int(node.parts.size());
            if (given < function->least || given > function->most)
                throw Fault(node.line, node.column, "“" + node.text + "”的参数个数不对。");
        }
        for (const Node& part : node.parts) this->node(part, depth + 1);
    }

    void name(const Node& node, int depth) const {
        // The form's own names come first and can thus hide a word or a field of the same name.
        if (const auto own = form_.names.constFind(node.text); own != form_.names.constEnd())
            return this->node(*own, depth + 1);
        // A leading 原 is dropped for the search among fields: 原e5804 is looked up as E5804. The
        // fixed words are compared whole, since 原工资合计 is one of them.
        const QString field = node.text.mid(node.text.startsWith(u'原')).toUpper();
        if (!words().contains(node.text) && !(isOfAmounts_ && amountWords.contains(node.text)) &&
            !fields_.contains(field))
            throw Fault(node.line, node.column, "“" + node.text + "”既不是指标也不是名称。");
    }

    // Names that use others several times can stand for endless formulas.
    static constexpr int most = 1'000'000;
    // Counts through the whole form; mutable because the walk is const.
    mutable int read_ = 0;
    bool isOfAmounts_ = false;
    const Form& form_;
    QHash<QString, bool> sets_;
    QHash<QString, QString> fields_;  // to their sets
};

// The whole form lies in these seven; packages of reports carry their rows.
constexpr std::pair<const char*, const char*> tables[]{
    {"rpt_class", "rptcode"},     {"rpt_table", "rptcode"},  {"rpt_page", "rptcode"},
    {"rpt_condition", "rptcode"}, {"rpt_gridfile", "tabid"}, {"rpt_gridline", "tabid"},
    {"rpt_desgrid", "tabid"},
};

// ",LI,WANG,"; a form that names nobody keeps whom it had.
QString allowed(const QStringList& names, const QString& before) {
    return names.isEmpty() ? before : "," + names.join(',') + ",";
}

// Who may use a card; nobody named: everybody.
QVariant named(const QStringList& names) {
    // Null stands for everybody, so an empty list must not become ",,".
    return names.isEmpty() ? QVariant() : QVariant("," + names.join(',') + ",");
}

void storeCard(ado::Connection& cn, const Form& card) {
    ado::Transaction all(cn);
    const ado::Recordset before =
        cn.Execute("select mb_username,mb_usergroup_name from mb_basicinfo where mb_id=?", {card.code});
    QVariant users = named(card.users), groups = named(card.groups);
    // Only a card that names neither users nor groups keeps the old ones. If it names one of the
    // two, both columns follow the form and the other becomes null.
    if (card.users.isEmpty() && card.groups.isEmpty() && before.RecordCount() > 0) {
        users = before.at(0).value(0);
        groups = before.at(0).value(1);
    }
    const QString function = !card.function.isEmpty() ? card.function
                             : card.isForUnits()      ? "FUNC_UNITCARD"
                                                      : "FUNC_WORK";
    cn.Execute("delete from mb_basicinfo where mb_id=?", {card.code});
    cn.Execute(
        "insert into mb_basicinfo(mb_id,mb_hzname,mb_applyflag,mb_fun_id,mb_username,mb_usergroup_name,mb_text) "
        "values(?,?,?,?,?,?,?)",
        {card.code, card.name, card.categories[0], function, users, groups, card.text});
    all.commit();
}

}  // namespace

void check(ado::Connection& cn, const Form& form) {
    Checker(cn, form).run();
}

Form formOf(ado::Connection& cn, int code) {
    const QByteArray text = cn.value("select GridFile from rpt_gridfile where tabid=?", {code}).toByteArray();
    // A missing row and an empty text look the same here and count as no form. parse() throws when
    // it finds none, so front() has something to answer.
    if (text.isEmpty()) throw std::runtime_error((QString("没有表号为%1的表。").arg(code)).toStdString());
    return parse(QString::fromUtf8(text)).front();
}

Form cardOf(ado::Connection& cn, int id) {
    const QString text = cn.value("select mb_text from mb_basicinfo where mb_id=?", {id}).toString();
    if (text.isEmpty()) throw std::runtime_error((QString("没有编号为%1的模板。").arg(id)).toStdString());
    return parse(text).front();
}

QString allForms(ado::Connection& cn) {
    QStringList out;
    for (const ado::Row row :
         cn.Execute("select mb_text from mb_basicinfo where mb_text is not null order by mb_id"))
        out << row.text(0);
    for (const ado::Row row : cn.Execute("select GridFile from rpt_gridfile order by tabid"))
        out << QString::fromUtf8(row.value(0).toByteArray());
    // The texts begin with their heads in brackets, so parse() can read the joined result as one
    // text.
    return out.join("\n\n") + "\n";
}

void store(ado::Connection& cn, const Form& form) {
    // Before anything is deleted: a Fault leaves the stored form untouched.
    check(cn, form);
    if (form.kind == Kind::Card) return storeCard(cn, form);
    ado::Transaction all(cn);
    const auto before = [&](const char* column, const char* otherwise) {
        const QVariant value =
            cn.value(QString("select %1 from rpt_class where rptcode=?").arg(column), {form.code});
        return value.isValid() ? value.toString() : QString(otherwise);
    };
    // Read before the loop below deletes the row they come from. A new form without users gets
    // ",SA,".
    const QString users = allowed(form.users, before("username", ",SA,")),
                  groups = allowed(form.groups, before("groupname", ""));
    // The number of the form is the key in all seven, though its column differs. Four of them get
    // no new rows, as the text holds everything.
    for (const auto& [table, key] : tables)
        cn.Execute(QString("delete from %1 where %2=?").arg(table, key), {form.code});
    cn.Execute(
        "insert into rpt_class(rptcode,description,applytype,username,groupname,filter,PRPTCODE) "
        "values(?,?,?,?,?,?,0)",
        {form.code, form.name, form.categories.join(','), users, groups, "FUNC_WORK,FUNC_UNITCARD"});
    // The value of Kind is stored as a number, so the order of that enum must not change.
    cn.Execute("insert into rpt_table(rptcode,datatype,rpttype) values(?,?,?)",
               {form.code, int(form.isForUnits()), int(form.kind)});
    cn.Execute("insert into rpt_gridfile(tabid,GridFile) values(?,?)", {form.code, form.text.toUtf8()});
    all.commit();
}

}  // namespace forms

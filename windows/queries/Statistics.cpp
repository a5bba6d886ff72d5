/*
 * Counts the persons or units of a scope and lays the counts out as a sheet. sums and the two by
 * methods that take fields let the database aggregate over the joins that from writes; the one
 * that takes named queries fetches keys and intersects them in memory. Grouped counts pass through
 * Values, which merges, orders and names them before they become rows of a Table. sheetOf then
 * turns a Table into styled rows, relying on the total being the last one.
 */
#include "queries/Statistics.h"

#include <QBitArray>
#include <QHash>
#include <QRegularExpression>
#include <map>
#include <tuple>

#include "ado/Turn.h"
#include "common/Categories.h"
#include "reports/ColumnWidths.h"

namespace queries {

namespace {

constexpr auto nothing = "（未填写）";
constexpr int mostRows = 2000, mostColumns = 40;

}  // namespace

// The values of a field that occur, in the order in which people expect them; who has none comes last.
struct Statistics::Values {
    // Numbers the codes as they stand in the code book, so that they sort in its order and not by
    // their text. The field and the code book are kept by reference and must outlive this object.
    Values(const Statistics& statistics, const common::Field& field)
        : codes_(statistics.codes_), field_(field) {
        if (!field.isCoded()) return;
        for (const common::CodeItem& item : codes_.items(field.codeClass))
            places_.insert(item.code.toUpper(), int(places_.size()));
    }
    // Adds to what is there, because several groups can share a place: NULL with 3 and an empty
    // text with 4 become one entry of 7.
    void add(const QVariant& value, int count) { counts_[placeOf(value)] += count; }
    int size() const { return int(counts_.size()); }

    struct Place {
        bool isEmpty = false;
        double number = 0;
        QString text;
        // False sorts before true, which puts the empty place last. The text decides between
        // places with the same number, so two unknown codes stay apart.
        bool operator<(const Place& other) const {
            return std::tie(isEmpty, number, text) < std::tie(other.isEmpty, other.number, other.text);
        }
    };
    // A code missing from the book gets the number behind the last known one. Plain texts all get
    // 0 and thus sort by text; a date arrives as its year, from groupOf.
    Place placeOf(const QVariant& value) const {
        const QString text = value.toString().trimmed();
        if (text.isEmpty()) return {true, 0, {}};
        if (field_.isCoded())
            return {false, double(places_.value(text.toUpper(), int(places_.size()))), text};
        return {false, field_.isNumber() || field_.isDate() ? value.toDouble() : 0, text};
    }
    const std::map<Place, int>& counts() const { return counts_; }

    // Departments of different units can be called alike.
    QString nameOf(const Place& place) const {
        if (place.isEmpty) return nothing;
        if (field_.isDate()) return place.text + "年";
        if (!field_.isCoded()) return common::FieldValues(codes_).text(field_, place.text);
        const QString name = codes_.description(field_.codeClass, place.text);
        int same = 0;
        // The place counts itself, so more than 1 means that another code in this result has the
        // same description. Only then is the parent's description put in front; a name that is
        // unique among the results stays short.
        for (const auto& [other, count] : counts_)
            same += !other.isEmpty && codes_.description(field_.codeClass, other.text) == name;
        const common::CodeItem* item = codes_.find(field_.codeClass, place.text);
        const QString above =
            same > 1 && item ? codes_.description(field_.codeClass, item->parent) : QString();
        return name.isEmpty() ? place.text : above + name;
    }
    // The empty value counts as one of the values. Callers check after reading all groups and
    // before building the table, so a field with too many values ends in an exception and no
    // partial table.
    void requireAtMost(int most, const QString& where) const {
        if (size() > most)
            throw std::runtime_error(QString("“%1”有%2个不同的值，太多了，不能用作%3。请选择别的指标。")
                                         .arg(field_.caption)
                                         .arg(size())
                                         .arg(where)
                                         .toStdString());
    }

  private:
    const common::CodeBook& codes_;
    const common::Field& field_;
    QHash<QString, int> places_;
    std::map<Place, int> counts_;
};

QString Statistics::columnOf(const common::Field& field) const {
    return common::SetTable(field.set, scope_.TypeID).name() + "." + field.name;
}

// Dates are grouped by year, or nearly every day would be a value of its own. The same expression
// has to stand in the select list and in GROUP BY, so callers build both from this text.
QString Statistics::groupOf(const common::Field& field) const {
    return field.isDate() ? "year(" + columnOf(field) + ")" : columnOf(field);
}

// Joins each set once, however many of the fields belong to it, since a table can't be joined
// twice under one name. The left join keeps those without a current row, who are then counted as
// not filled in. Counts rely on one current row per key: a second would count that person twice.
QString Statistics::from(const QVector<common::Field>& fields) const {
    const QString main = scope_.mainSet().name();
    QString out = " from " + main;
    QStringList joined{main};
    for (const common::Field& field : fields) {
        const common::SetTable set(field.set, scope_.TypeID);
        const QString table = set.name();
        if (joined.contains(table)) continue;
        joined << table;
        out +=
            " left join " + table + " on " + set.same(main, table) + " and left(" + table + ".Status,1)='1'";
    }
    return out + " where " + scope_.condition();
}

Table Statistics::sums(const QVector<common::Field>& fields) const {
    Table out{"简单统计", {"指标", "有值的人数", "合计", "平均"}, {}};
    if (scope_.isForUnits()) out.heading[1] = "有值的个数";
    // Without fields the select list would be empty, which is no valid SQL.
    if (fields.isEmpty()) return out;
    QStringList asked;
    // Each field asks for exactly three columns: count, sum and average. Fields that can't be
    // summed fill the last two with nulls, because the reading below finds field i at 3 * i; field
    // 2 starts at column 6.
    for (const common::Field& field : fields) {
        const QString column = columnOf(field);
        // count() leaves out nulls but would count empty texts, so texts are counted by a case.
        asked << (field.isNumber() || field.isDate()
                      ? "count(" + column + ")"
                      : "sum(case when isnull(" + column + ",'')='' then 0 else 1 end)");
        // The factor 1.0 keeps the average of whole numbers from being cut: 1 and 2 give 1.5, not
        // 1.
        asked << (field.isNumber() ? "sum(" + column + "),avg(1.0*" + column + ")" : QString("null,null"));
    }
    const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
    const ado::Recordset rows = cn_.Execute("select " + asked.join(',') + from(fields));
    const ado::Row found = rows.row();
    for (int i = 0; i < fields.size(); ++i) {
        // A null becomes an empty cell, so that "no sum" doesn't read as 0.
        const auto number = [&](int column, int decimals) {
            return found.isNull(column) ? QString() : QString::number(found.number(column), 'f', decimals);
        };
        out.rows << QStringList{common::setName(cn_, fields[i].set) + "：" + fields[i].caption,
                                QString::number(found.integer(3 * i)), number(3 * i + 1, fields[i].decimals),
                                number(3 * i + 2, 2)};
    }
    return out;
}

// One statement returns a count for each value; Values puts them in order. The sum of all groups
// serves as the base of the shares, so it includes those who have no value.
Table Statistics::by(const common::Field& field) const {
    Values values(*this, field);
    int all = 0;
    const QString group = groupOf(field);
    const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
    for (const ado::Row row :
         cn_.Execute("select " + group + ",count(*)" + from({field}) + " group by " + group)) {
        values.add(row.value(0), int(row.integer(1)));
        all += int(row.integer(1));
    }
    values.requireAtMost(mostRows, "统计");
    const auto share = [&](int count) {
        // With nobody in the scope all is 0, and the share stays empty instead of dividing by it.
        // 1 of 3 gives 33.3%.
        return all ? QString::number(100.0 * count / all, 'f', 1) + "%" : QString();
    };
    Table out{"按" + field.caption + "统计",
              {field.caption, scope_.isForUnits() ? "个数" : "人数", "比例"},
              {},
              true};
    for (const auto& [place, count] : values.counts())
        out.rows << QStringList{values.nameOf(place), QString::number(count), share(count)};
    out.rows << QStringList{"合计", QString::number(all), share(all)};
    return out;
}

// The database returns one row for each pair of values that occurs. Each count goes to its cell,
// to the sum of its row and to the sum of its column, so the margins agree with the cells without
// another query.
Table Statistics::by(const common::Field& rows, const common::Field& columns) const {
    Values down(*this, rows), across(*this, columns);
    std::map<std::pair<Values::Place, Values::Place>, int> cells;
    const QString groups = groupOf(rows) + "," + groupOf(columns);
    const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
    int all = 0;
    for (const ado::Row row :
         cn_.Execute("select " + groups + ",count(*)" + from({rows, columns}) + " group by " + groups)) {
        const int count = int(row.integer(2));
        down.add(row.value(0), count);
        across.add(row.value(1), count);
        // Keyed by places and not by raw values, so that groups which Values merges also meet in
        // one cell.
        cells[{down.placeOf(row.value(0)), across.placeOf(row.value(1))}] += count;
        all += count;
    }
    down.requireAtMost(mostRows, "行");
    across.requireAtMost(mostColumns, "列");
    Table out{rows.caption + "与" + columns.caption, {rows.caption}, {}, true};
    QStringList total{"合计"};
    // The map's order fixes the columns: headings, totals and the lines below all walk through
    // across.counts() and so stay aligned.
    for (const auto& [column, count] : across.counts()) {
        out.heading << across.nameOf(column);
        total << QString::number(count);
    }
    out.heading << "合计";
    for (const auto& [row, sum] : down.counts()) {
        QStringList line{down.nameOf(row)};
        for (const auto& [column, count] : across.counts()) {
            // A pair that nobody has is not in the map; its cell stays empty.
            const auto cell = cells.find({row, column});
            line << (cell == cells.end() ? QString() : QString::number(cell->second));
        }
        out.rows << (line << QString::number(sum));
    }
    out.rows << (total << QString::number(all));
    return out;
}

// Asks each condition once for its keys and finds the cells by intersecting bit sets. 5 rows and 4
// columns take 10 statements, including the one for everybody, where a query per cell would take
// 20.
Table Statistics::by(const QVector<NamedQuery>& rows, const QVector<NamedQuery>& columns) const {
    const QString main = scope_.mainSet().name(), key = scope_.mainSet().key(main);
    QHash<QString, int> everybody;
    qsizetype asked = 0;
    // The number of steps is one for everybody and one for each condition, so each must call this
    // exactly once.
    const auto nextPart = [&] {
        return ado::Turn::Part::step(asked++, 1 + rows.size() + columns.size(),
                                     ado::Turn::Part::OneStatement);
    };
    // Needs everybody to be filled first, as it gives the size and the bit of each key. Keys
    // outside it are skipped, and a key returned twice sets the same bit and counts once.
    const auto meeting = [&](const QString& query) {
        const auto part = nextPart();
        QBitArray out(everybody.size());
        for (const ado::Row row : cn_.Execute(scope_.keyQuery(query)))
            if (const auto known = everybody.constFind(row.text(0)); known != everybody.constEnd())
                out.setBit(*known);
        return out;
    };
    {
        const auto part = nextPart();
        for (const ado::Row row : cn_.Execute(scope_.keyQuery()))
            everybody.insert(row.text(0), int(everybody.size()));
    }

    const QBitArray all(everybody.size(), true);
    const QString everyone = scope_.isForUnits() ? "全部" : "总人数";
    Table out{"综合统计", {"条件"}, {}, true};
    std::vector<QBitArray> across;
    for (const NamedQuery& column : columns) {
        out.heading << column.name;
        across.push_back(meeting(column.query));
    }
    out.heading << everyone;
    // Everybody is the last column and, below, the last row, so these show the full size of each
    // condition. Conditions may overlap or miss people; the other cells need not add up to it.
    across.push_back(all);
    const auto add = [&](const QString& name, const QBitArray& met) {
        QStringList line{name};
        // Counts the bits set in both: 1101 and 0111 share 0101, which gives 2.
        for (const QBitArray& column : across) line << QString::number((met & column).count(true));
        out.rows << line;
    };
    for (const NamedQuery& row : rows) add(row.name, meeting(row.query));
    add(everyone, all);
    return out;
}

reports::Sheet Statistics::sheetOf(const Table& table) const {
    using forms::Style;
    using reports::Sheet;
    // Indexes into out.styles, which must list its styles in this order.
    enum { Name, Number, Head, Title, Note };
    Sheet out;
    out.styles = {Style{.across = Style::Left}, Style{.across = Style::Right}, Style{.bold = true},
                  Style{.font = "黑体", .size = 16, .border = false},
                  Style{.size = 9, .border = false, .across = Style::Left}};
    out.footer = "第{页}页，共{页数}页";
    const int columns = int(table.heading.size());
    out.widths.fill(20, columns);
    const auto add = [&](const QStringList& texts, const std::function<int(int)>& style, double height,
                         bool heading) {
        Sheet::Row& row = out.rows.emplace_back();
        row.height = height;
        row.heading = heading;
        row.cells.resize(size_t(columns));
        for (int i = 0; i < columns; ++i) {
            // value() gives an empty text beyond the end, so a title can pass a single text and
            // still get a full row of cells.
            row.cells[size_t(i)].text = texts.value(i);
            row.cells[size_t(i)].style = quint16(style(i));
            row.cells[size_t(i)].content = heading ? Sheet::Printed : i > 0 ? Sheet::Amount : Sheet::Data;
        }
    };
    const auto joined = [&](const QString& text, int style, double height) {
        add(
            {text}, [=](int) { return style; }, height, true);
        // Starts at the second column, as the first has no cell to its left to join.
        for (int i = 2; i <= columns; ++i) out.join(i, forms::Cell::WithLeft);
    };
    const QString category = common::categoryName(cn_, scope_.TypeID);
    static const QRegularExpression node(R"(\.(B0110|E0122|M9021)\b[^']*'(\w+))");  // of the tree
    // Takes the column and the first quoted code behind it: ".E0122='0101'" gives E0122 and 0101.
    // Units are looked up under UN, the other two columns under UM.
    const QRegularExpressionMatch place = node.match(scope_.treelocal);
    const QString name = codes_.description(place.captured(1) == "B0110" ? "UN" : "UM", place.captured(2));
    joined(table.title, Title, 12);
    joined(
        (name.isEmpty() ? name : name + "　") + category + "　" + ado::serverTime().toString("yyyy年M月d日"),
        Note, 7);
    if (!scope_.personsText.isEmpty()) joined("查询结果：" + scope_.personsText, Note, 7);
    add(
        table.heading, [](int) { return int(Head); }, 8, true);
    for (const QStringList& row : table.rows) {
        // Compares addresses and not texts, so a value that happens to be called "合计" isn't styled
        // as the total. This needs the loop to go by reference.
        const bool isTotal = table.hasTotal && &row == &table.rows.back();
        add(
            row, [=](int i) { return i > 0     ? int(Number)
                                     : isTotal ? int(Head)
                                               : int(Name); }, 7, false);
    }
    // Comes after the last row, since the widths of 20 set above are only a start until all texts
    // are there.
    reports::fitColumns(out);
    return out;
}

}  // namespace queries

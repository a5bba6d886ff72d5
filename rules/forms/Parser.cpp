/*
 * Turns the text of one or more forms into Form objects. parse() splits it into lines and gives a
 * Parser to each form, which begins with a line that starts with a bracket. The Parser reads the
 * head, takes the further lines through add() as settings, definitions or rows, and checks the
 * whole in finish(). Settings hold from where they stand, so paper comes before columns and
 * columns before rows. Line and column are carried along everywhere, so that a Fault points at the
 * place in the text.
 */
#include <QHash>
#include <QRegularExpression>
#include <QSizeF>
#include <map>
#include <numeric>

#include "common/Names.h"
#include "forms/Form.h"

namespace forms {

namespace {

using standards::Node;

struct Word {
    QString text;
    int column;  // from 1
};

// Splits at blanks and remembers where each word stood: in "  A4" the word has column 3.
QVector<Word> wordsOf(const QString& line) {
    static const QRegularExpression word("\\S+");
    QVector<Word> out;
    for (auto all = word.globalMatch(line); all.hasNext();) {
        const QRegularExpressionMatch found = all.next();
        out.push_back({found.captured(), int(found.capturedStart()) + 1});
    }
    return out;
}

// Width and height in millimetres, upright.
const QHash<QString, QSizeF>& papers() {
    static const QHash<QString, QSizeF> all{{"A3", {297, 420}},  {"A4", {210, 297}}, {"A5", {148, 210}},
                                            {"B4", {257, 364}},  {"B5", {182, 257}}, {"8开", {260, 370}},
                                            {"16开", {184, 260}}};
    return all;
}

// The lines of one form.
class Parser {
  public:
    Parser(const QString& head, int line) : line_(line) {
        form_.text = head;
        // The brackets become blanks instead of being removed, which keeps the columns right.
        const QVector<Word> words = wordsOf(QString(head).replace('[', ' ').replace(']', ' '));
        static const QStringList kinds{"统计表", "登记表", "花名册", "卡片"};  // as forms::Kind
        // A missing item is an empty word at the end of the head, so the checks below refuse it
        // and point there.
        const auto word = [&](int i) { return i < words.size() ? words[i] : Word{"", int(head.size())}; };
        form_.code = word(0).text.toInt();
        // toInt() gives 0 for what is no number, so this covers that case too.
        if (form_.code < 1) fail(word(0).column, "表头的第一项是表号。");
        // The place in the list becomes the Kind, so both must keep the same order.
        const qsizetype kind = kinds.indexOf(word(1).text);
        if (kind < 0) fail(word(1).column, "表头的第二项是登记表、花名册、统计表或卡片。");
        form_.kind = Kind(kind);
        form_.categories = common::setIds(word(2).text);
        if (form_.categories.isEmpty()) fail(word(2).column, "表头的第三项是适用的类别，例如 A001,A021。");
        // isForUnits() looks at the first category alone; here the others are held against it.
        for (const QString& category : form_.categories)
            if (category.startsWith('C') != form_.isForUnits())
                fail(word(2).column, "一张表不能同时用于人员和机构。");
        if (form_.kind == Kind::Card && form_.categories.size() > 1)
            fail(word(2).column, "一张卡片只用于一个类别。");
        if (words.size() < 4) fail(word(3).column, "表头的第四项是表名。");
        form_.name = words[3].text;
        // Style 0 is there from the start: cells without a style use it, and new styles begin as
        // its copy.
        form_.styles = {Style()};
        styles_[""] = 0;
    }

    void add(const QString& line) {
        ++line_;
        // Comments and blank lines are kept as well, since the stored text is what people edit
        // again.
        form_.text += "\n" + line;
        const QString text = line.trimmed();
        if (text.isEmpty() || text.startsWith('#')) return;
        static const QRegularExpression definition(R"(^\s*([^\s=|{]+)\s*=)");
        // The bar decides first, so a line with one is a row even if it contains "=". A definition
        // needs its "=" right after the first word; "页脚 a=b" therefore remains a setting.
        if (line.contains('|'))
            row(line);
        else if (const auto found = definition.match(line); found.hasMatch())
            form_.names[found.captured(1)] =
                standards::parseValue(line.mid(found.capturedEnd()), line_, int(found.capturedEnd()) + 1);
        else
            setting(line);
    }

    Form finish() {
        if (form_.widths.isEmpty()) fail(1, "缺少“列”，它给出每一列的宽度。");
        if (form_.rows.empty()) fail(1, "表里没有行。");
        const auto count = [&](Row::Kind kind) {
            return std::ranges::count_if(form_.rows, [&](const Row& row) { return row.kind == kind; });
        };
        // The comparison counts as 1 for a roster and 0 otherwise: exactly one such row there,
        // none elsewhere.
        if (count(Row::Person) != (form_.kind == Kind::Roster))
            fail(1, "花名册要有一个“每人”行，其他表没有。");
        if (form_.kind != Kind::Registration && count(Row::Amount) > 0) fail(1, "“每项”行只用于登记表。");
        checkAreas();
        form_.text = form_.text.trimmed();
        // The form is moved out, so the parser is of no use afterwards.
        return std::move(form_);
    }

  private:
    [[noreturn]] void fail(int column, const QString& text) const { throw Fault(line_, column, text); }

    // Joined cells must make a rectangle, or they would cover others.
    void checkAreas() const {
        using Place = std::pair<size_t, size_t>;
        // For each cell the first cell of its area, at the top left; lasts holds the furthest row
        // and column that area reaches.
        std::vector<std::vector<Place>> firsts;
        std::map<Place, Place> lasts;
        for (size_t row = 0; row < form_.rows.size(); ++row) {
            std::vector<Place>& here = firsts.emplace_back();
            for (size_t column = 0; column < form_.rows[row].cells.size(); ++column) {
                const Cell::Join join = form_.rows[row].cells[column].join;
                // The cell above or to the left has been worked out already, so chains of joins
                // lead to the same first cell. row() has refused "^" in the first row and "<" in
                // the first column, which keeps the indices valid.
                here.push_back(join == Cell::Own         ? Place(row, column)
                               : join == Cell::WithAbove ? firsts[row - 1][column]
                                                         : here[column - 1]);
                Place& last = lasts[here.back()];
                last = {std::max(last.first, row), std::max(last.second, column)};
            }
        }
        // Every cell between the two corners must belong to the area. With "甲|<" above "^|乙" the
        // area of 甲 reaches to the second row and column, where 乙 is its own first cell: a Fault.
        for (const auto& [first, last] : lasts)
            for (size_t row = first.first; row <= last.first; ++row)
                for (size_t column = first.second; column <= last.second; ++column)
                    if (firsts[row][column] != first) {
                        const Cell& cell = form_.rows[row].cells[column];
                        throw Fault(cell.line, cell.column, "合并的格不是长方形。");
                    }
    }

    // Serves heights, widths and margins, and also the least number of rows, which is cut to a
    // whole number.
    double number(const Word& word) const {
        bool right = false;
        const double value = word.text.toDouble(&right);
        if (!right || value < 0) fail(word.column, "“" + word.text + "”应当是毫米数。");
        return value;
    }

    void setting(const QString& line) {
        const QVector<Word> words = wordsOf(line);
        // add() has dropped blank lines, so there is a first word.
        const QString name = words[0].text;
        const QVector<Word> values = words.mid(1);
        // Taken from the line and not from the words, so that a footer keeps the blanks inside it.
        const QString rest = line.mid(words[0].column - 1 + name.size()).trimmed();
        if (name == "分页")
            newPage_ = true;
        else if (name == "页脚")
            form_.footer = rest;
        else if (name == "用户")
            form_.users = common::listEntries(rest);
        else if (name == "用户组")
            form_.groups = common::listEntries(rest);
        else if (name == "功能" && form_.kind == Kind::Card)
            form_.function = rest;
        else if (name == "纸张")
            paper(values);
        else if (name == "列")
            columns(values);
        else if (name == "行高" && !values.isEmpty())
            height_ = number(values[0]);
        else if (name == "字体")
            style("", values);
        else if (name == "样式" && !values.isEmpty())
            style(values[0].text, values.mid(1));
        else
            fail(words[0].column, "不认识“" + name + "”。");
    }

    // A4 横向 20 15 15 15
    void paper(const QVector<Word>& words) {
        // Changed in place, so what the line leaves out stays as it was.
        Paper& paper = form_.paper;
        QVector<double> margins;
        for (const Word& word : words) {
            if (const auto size = papers().constFind(word.text); size != papers().constEnd())
                paper.width = size->width(), paper.height = size->height();
            else if (word.text == "横向")
                std::swap(paper.width, paper.height);
            else if (word.text != "纵向")
                margins << number(word);
        }
        if (margins.size() != 0 && margins.size() != 4)
            fail(words[0].column, "页边距是四个数：上、右、下、左。");
        if (margins.size() == 4)
            paper.top = margins[0], paper.right = margins[1], paper.bottom = margins[2],
            paper.left = margins[3];
        // At least 20 mm must remain both ways. On upright A4, side margins of 100 and 95 leave 15
        // and are refused.
        if (paper.room() < 20 || paper.height - paper.top - paper.bottom < 20)
            fail(words[0].column, "页边距太大。");
    }

    // 12 24 20?
    void columns(const QVector<Word>& words) {
        for (Word word : words) {
            const bool isOptional = word.text.endsWith('?');
            if (isOptional) word.text.chop(1);
            form_.widths << number(word);
            // The width is already added, so columns count from 1: "12 24 20?" marks column 3.
            if (isOptional) form_.optional << int(form_.widths.size());
        }
        const double sum = std::accumulate(form_.widths.begin(), form_.widths.end(), 0.0);
        // A4 with its usual margins has room for 170 mm. The hundredth allows for sums of decimals
        // that come out slightly too high.
        if (sum > form_.paper.room() + 0.01)
            fail(1, QString("各列共宽%1毫米，纸上只有%2毫米。").arg(sum).arg(form_.paper.room()));
    }

    // 黑体 20 加粗 无框 左 上
    void style(const QString& name, const QVector<Word>& words) {
        static const QStringList fonts{"宋体", "黑体", "楷体", "仿宋"};
        // Starts from the basic style as it is now; a later 字体 line doesn't reach the styles made
        // before it.
        Style style = form_.styles[0];
        for (const Word& word : words) {
            bool isSize = false;
            const double size = word.text.toDouble(&isSize);
            // A number outside 4 to 100 goes on through the chain and ends as an unknown word.
            if (isSize && size >= 4 && size <= 100)
                style.size = size;
            else if (fonts.contains(word.text))
                style.font = word.text;
            else if (word.text == "加粗")
                style.bold = true;
            else if (word.text == "疏")
                style.spacing = 1.7;
            else if (word.text == "无框")
                style.border = false;
            else if (word.text == "左")
                style.across = Style::Left;
            else if (word.text == "中")
                style.across = Style::Centre;
            else if (word.text == "右")
                style.across = Style::Right;
            else if (word.text == "上")
                style.down = Style::Top;
            else if (word.text == "下")
                style.down = Style::Bottom;
            else
                fail(word.column, "样式里没有“" + word.text + "”。");
        }
        if (name.isEmpty()) {
            form_.styles[0] = style;
        } else {
            // The index of the style that is appended next. A name given twice gets a second
            // style: earlier cells keep the first, later ones take the new one.
            styles_[name] = int(form_.styles.size());
            form_.styles << style;
        }
    }

    // --- rows ---

    void row(const QString& line) {
        if (form_.widths.isEmpty()) fail(1, "“列”要写在各行的前面。");
        const qsizetype bar = line.indexOf('|');
        Row row;
        row.height = height_;
        // A page break holds for the next row only, whereas the height holds until another is set.
        row.newPage = std::exchange(newPage_, false);
        rowKind(row, wordsOf(line.left(bar)));

        QString cells = line.mid(bar + 1);
        while (cells.endsWith(' ')) cells.chop(1);
        // A closing bar ends the last cell and must not open an empty one: " 甲 | 乙 |" has two
        // cells.
        if (cells.endsWith('|')) cells.chop(1);
        // bar counts from 0 and columns from 1. In "8 |甲|乙" bar is 2, so the cells start in
        // columns 4 and 6.
        int column = int(bar) + 2;
        for (const QString& text : cells.split('|')) {
            row.cells.push_back(cell(text, column));
            column += int(text.size()) + 1;
        }
        if (row.height == 0)
            row.cells.resize(size_t(form_.widths.size()));  // hidden: the rest may be left out
        // Equal lengths also matter to checkAreas(), which reads the same column in different
        // rows.
        if (qsizetype(row.cells.size()) != form_.widths.size())
            fail(int(bar) + 1,
                 QString("这一行有%1格，表有%2列。").arg(row.cells.size()).arg(form_.widths.size()));
        // This and the next check come before the row is stored, because checkAreas() relies on
        // them.
        if (row.cells[0].join == Cell::WithLeft) fail(int(bar) + 2, "第一格左边没有可以合并的格。");
        for (const Cell& cell : row.cells)
            if (cell.join == Cell::WithAbove && (form_.rows.empty() || row.kind == Row::Person))
                fail(cell.column, "这一行的格不能与上面的合并。");
        form_.rows.push_back(std::move(row));
    }

    // "8 表头", "每条 A036 6"
    void rowKind(Row& row, const QVector<Word>& words) {
        for (int i = 0; i < words.size(); ++i) {
            const QString& text = words[i].text;
            if (text == "表头") {
                row.kind = Row::Heading;
            } else if (text == "每人") {
                row.kind = Row::Person;
            } else if (text == "合计") {
                row.kind = Row::Total;
            } else if (text == "每条") {
                row.kind = Row::Record;
                // A missing word comes back empty and fails the check for a set.
                row.set = words.value(++i).text.toUpper();
                if (!common::isId(row.set)) fail(words[i - 1].column, "“每条”后面是指标集，例如 A036。");
                // The number after the set is the least count, not the height. "8 每条 A036 6" is 8
                // mm high and has at least 6 rows.
                if (i + 1 < words.size()) row.least = int(number(words[++i]));
            } else if (text == "每项") {
                row.kind = Row::Amount;
                if (i + 1 < words.size()) row.least = int(number(words[++i]));
            } else {
                // What is no keyword must be a height. 0 hides the row.
                row.height = number(words[i]);
            }
        }
    }

    Cell cell(const QString& text, int column) {
        QString rest = text.trimmed();
        // Moves on to the first character that isn't blank, where faults should point.
        if (!rest.isEmpty()) column += int(text.indexOf(rest[0]));
        Cell out{.line = line_, .column = column};
        if (rest == "<" || rest == "^") {
            out.join = rest == "<" ? Cell::WithLeft : Cell::WithAbove;
            return out;
        }
        if (rest.startsWith('[')) {
            const QString name = rest.mid(1, rest.indexOf(']') - 1);
            if (!styles_.contains(name)) fail(column, "没有样式“" + name + "”。");
            // "[大]姓名" gives the name 大; with its brackets three characters go, and the column
            // moves by as many. "[]" means the basic style.
            out.style = styles_[name];
            rest.remove(0, name.size() + 2);
            column += int(name.size()) + 2;
        }
        qsizetype at = 0;
        out.pieces = pieces(rest, at, column, false);
        return out;
    }

    // Reads pieces from at onwards. For a repeating part it calls itself with inside set; that
    // call stops behind {完} and, because at is shared, the outer one goes on from there.
    std::vector<Piece> pieces(const QString& text, qsizetype& at, int column, bool inside) {
        std::vector<Piece> out;
        while (at < text.size()) {
            const qsizetype open = text.indexOf('{', at);
            // Without a further brace the rest of the text is taken. Backslash and n, as typed,
            // become a line break.
            if (open != at) out.push_back({text.mid(at, open < 0 ? -1 : open - at).replace("\\n", "\n")});
            if (open < 0) break;
            // The first closing brace ends the value, so a value can't contain braces.
            const qsizetype close = text.indexOf('}', open);
            if (close < 0) fail(column + int(open), "“{”没有配对。");
            at = close + 1;
            const QString value = text.mid(open + 1, close - open - 1);
            if (value.trimmed() == "完") {
                if (!inside) fail(column + int(open), "“{完}”前面没有“{逐条(…)}”。");
                return out;
            }
            out.push_back({{}, standards::parseValue(value, line_, column + int(open) + 1)});
            Piece& piece = out.back();
            if (piece.value->kind == Node::Call && piece.value->text == "逐条") {
                // Taken out before value is reset, which would destroy them.
                const std::vector<Node> parts = std::move(piece.value->parts);
                piece.set = parts[0].text.toUpper();
                if (!common::isId(piece.set))
                    fail(column + int(open), "“逐条”后面是指标集，例如 逐条(A023)。");
                piece.value.reset();
                // 逐条(A023,3) repeats the last three records. A second argument that is no number
                // is kept in value as the condition on the records.
                if (parts.size() > 1 && parts[1].kind == Node::Number)
                    piece.last = parts[1].text.toInt();
                else if (parts.size() > 1)
                    piece.value = parts[1];
                // piece refers into out; the inner call fills a list of its own, so the reference
                // stays good.
                piece.parts = pieces(text, at, column, true);
            }
        }
        // The text ended before the repetition was closed.
        if (inside) fail(column, "“{逐条(…)}”后面没有“{完}”。");
        return out;
    }

    Form form_;
    QHash<QString, int> styles_;
    int line_;
    // Holds for rows until a 行高 line changes it.
    double height_ = 8;
    bool newPage_ = false;
};

}  // namespace

std::vector<Form> parse(const QString& text) {
    std::vector<Form> out;
    std::optional<Parser> parser;
    int number = 0;
    // Without the carriage returns, texts with Windows line ends give the same lines and columns.
    for (const QString& line : QString(text).remove('\r').split('\n')) {
        ++number;
        // The bracket must be the very first character; an indented one belongs to the current
        // form. The previous form is finished here, so its faults come before those of the next.
        if (line.startsWith('[')) {
            if (parser) out.push_back(parser->finish());
            parser.emplace(line, number);
        } else if (parser) {
            parser->add(line);
        } else if (!line.trimmed().isEmpty() && !line.startsWith('#')) {
            // Ahead of the first form only blank lines and comments may stand.
            throw Fault(number, 1, "一张表以“[表号 种类 类别 表名]”开始。");
        }
    }
    // No further head follows the last form, so it is finished here.
    if (parser) out.push_back(parser->finish());
    if (out.empty()) throw Fault(1, 1, "这里没有表。");
    return out;
}

}  // namespace forms

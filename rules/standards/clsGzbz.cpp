/*
 * Each public method picks a standard, a key and the text for a missing answer, and hands them to
 * ask, most of them through amount. ask opens the standards when they are first needed, puts the
 * question to them, and turns an exception into a stored message and that text, so callers get no
 * exceptions from a look-up. Amounts that depend on a raise, a post or the reform go to methods of
 * Standards instead of a plain key.
 */
#include "standards/clsGzbz.h"

namespace standards {

template <typename Question>
QString clsGzbz::ask(const QString& missing, Question question) {
    try {
        // Set only when opening succeeds, so after a failure the next question tries again and
        // adds its own message. Once open, the standards stay, and a later setAppPath or setCn
        // changes nothing.
        if (!standards_)
            standards_ = appPath_.isEmpty() && cn_ ? Standards::open(*cn_) : Standards::open(appPath_);
        return question(*standards_);
    } catch (const std::exception& error) {
        messages_ << QString::fromUtf8(error.what());
        return missing;
    }
}

QString clsGzbz::amount(const Standard& standard, const QStringList& key, int value) {
    return ask("0", [&](Standards& standards) { return standards[standard].getStandard(key, value); });
}

QString clsGzbz::JgGwyJbGzbz(const QString& vLevel, const QString& vDc) {
    return amount(standards::JgGwyJbGzbz, {vLevel, vDc});
}
QString clsGzbz::JgJsgrJsdjGzbz(const QString& vJsdj) {
    return amount(standards::JgJsgrJsdjGzbz, {vJsdj});
}
QString clsGzbz::JgJsgrGwGzbz(const QString& vJsdj, const QString& vDc) {
    return amount(standards::JgJsgrGwGzbz, {vJsdj, vDc});
}
QString clsGzbz::JgPtgrGwGzbz(const QString& vDc) {
    return amount(standards::JgPtgrGwGzbz, {vDc});
}

QString clsGzbz::JgGwyZwGzbz(const QString& vZw, const QString& vLdZw) {
    return ask("0", [&](Standards& standards) { return standards.postWage(vZw, vLdZw); });
}

QString clsGzbz::JgGwyTgb(const QString& vZw, const QString& vTgNx, const QString& vRzNx) {
    return ask("", [&](Standards& standards) { return standards.reformed(vZw, vTgNx, vRzNx); });
}

// Workers and management staff get no raise as teachers or nurses.
QString clsGzbz::SyJsgrGwGzbz(const QString& vGwDj, bool, bool vGeologic) {
    // The flag passes as the number of the value in the row: false is 0, the ordinary amount, and
    // true is 1, the geological one.
    return amount(standards::SyJsgrGwGzbz, {vGwDj}, vGeologic);
}
QString clsGzbz::SyXzglGwGzbz(const QString& vGwDj, bool, bool vGeologic) {
    return amount(standards::SyXzglGwGzbz, {vGwDj}, vGeologic);
}
QString clsGzbz::SyJsgrXJGzbz(const QString& vLevel, bool) {
    return amount(standards::SyJsgrXJGzbz, {vLevel});
}
QString clsGzbz::SyPtgrXJGzbz(const QString& vLevel, bool) {
    return amount(SyPtgrXjGzbz, {vLevel});
}

QString clsGzbz::SyXzglXJGzbz(const QString& vLevel, bool vTeacherOrNurse) {
    return ask("0", [&](Standards& standards) {
        return standards.raised(SyXzglAndZyjsXjGzbz, vLevel, vTeacherOrNurse);
    });
}

QString clsGzbz::SyZyjsXJGzbz(const QString& vLevel, bool vTeacherOrNurse) {
    return SyXzglXJGzbz(vLevel, vTeacherOrNurse);
}

QString clsGzbz::SyZyjsGwGzbz(const QString& vGwDj, bool vTeacherOrNurse, bool vGeologic) {
    // Asked first, so that with both flags set the geological amount comes back without the raise.
    if (vGeologic) return amount(standards::SyZyjsGwGzbz, {vGwDj}, 1);
    return ask("0", [&](Standards& standards) {
        return standards.raised(standards::SyZyjsGwGzbz, vGwDj, vTeacherOrNurse);
    });
}

}  // namespace standards

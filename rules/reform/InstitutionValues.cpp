#include "reform/InstitutionRules.h"
#include "reform/Values.h"

namespace reform {

namespace {

// The name means types of rules, and for a group of staff that the post below the present one counts.
Value rules(const char* name, const QString& types, const StaffGroup* lowerPost = nullptr) {
    return {name, "A002", [=](ado::Connection& cn, const QString&, const QString& condition) {
                for (const QString& type : types.split(' ', Qt::SkipEmptyParts))
                    runRules(cn, type, condition);
                if (lowerPost) takeLowerPost(cn, *lowerPost, condition);
            }};
}

}  // namespace

const std::vector<Value>& valuesOfInstitutionStaff() {
    static const std::vector<Value> out{
        rules("C0105", "MY"),
        rules("ZZ_01_SYDW_GLRY_XJGZ_TGB", "GLDJQ GLXJQ GLXJGZQ"),
        rules("ZZ_02_SYDW_ZYJSRY_XJGZ_TGB", "ZJDJQ ZJXJQ ZJXJGZQ"),
        rules("ZZ_03_SYDW_GR_JSGRXJGZ_TGB", "GRDJQ GRXJQ GRXJGZQ"),
        rules("I0108", "GLDJH GLXJH GLXJGZH", &staffGroups[0]),
        rules("I0108A", "ZJDJH ZJXJH ZJXJGZH", &staffGroups[1]),
        rules("I0117", "GRDJH GRXJH GRXJGZH", &staffGroups[2]),
        rules("ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE", "GLGWGZQ FIN"),
        rules("ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE", "ZJGWGZQ FIN"),
        rules("ZZ_03_SYDW_GRJBGZ_STANDARDTABLE", "GRGWGZQ FIN"),
        rules("ZZ_01_SYDW_GLRY_XJGZ", "GLXJGZQ FIN"),
        rules("ZZ_02_SYDW_ZYJSRY_XJGZ", "ZJXJGZQ FIN"),
        rules("ZZ_03_SYDW_GR_XJGZ", "GRXJGZQ FIN"),
        // The rules of technical workers know ordinary ones too, and compute keys as they need them.
        rules("ZZ_03_SYDW_GR_PTGR_TGB", ""),
        rules("I0117A", ""),
        rules("I0106", ""),
        rules("I0115", ""),
        rules("I0116", ""),
    };
    return out;
}

}  // namespace reform

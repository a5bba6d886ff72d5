#pragma once

#include <QStringList>

// What the reform notes of a person behind the officer's own remark (G0127).
namespace reform {

inline constexpr auto byArmyPost = "按部队职务套改", byLocalPost = "按地方职务套改",
                      byLowerPost = "按照低一职务套改", byEducation = "按照学历套改", placedHigh = "高定",
                      placedLow = "低定", byFloatingScales = "浮动薪级";
inline const QStringList remarks{byArmyPost, byLocalPost, byLowerPost,     byEducation,
                                 placedHigh, placedLow,   byFloatingScales};

}  // namespace reform

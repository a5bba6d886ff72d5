#pragma once

#include <QString>
#include <span>

namespace standards {

// What posts in the army count as in a government body or an institution; empty: as none.
class ArmyPosts {
  public:
    struct Row {
        const char* army;         // codes; "1Q+" is 1Q for those who came in 2006 or later
        const char* institution;  // "0302"
        const char* civil;        // "205"; "105/205": the first for a leading post
    };
    explicit constexpr ArmyPosts(std::span<const Row> rows) : rows_(rows) {}

    QString institution(const QString& army, bool since2006) const;
    // A leading post is for those alone who came in 2006 or later.
    QString civil(const QString& army, bool since2006, bool leading) const;

  private:
    const Row* find(const QString& army, bool since2006) const;
    std::span<const Row> rows_;
};

// The reform of a whole office and the later placement of one person know different posts.
extern const ArmyPosts armyPostsOfReform, armyPostsOfIntake;

}  // namespace standards

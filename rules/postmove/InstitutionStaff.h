#pragma once

#include "postmove/WageHistory.h"

namespace postmove {

// How the four kinds of institution staff differ.
struct InstitutionStaffKind {
    StaffCategory category;
    const char* reformed;  // name of the post in GT_A006A002: NOWGRGW, NOWGRGWDJ, LOWGRGW …
    struct {
        const char *table, *post, *grade;
    } appointments;
    const char* grade;  // column of GT_A058A002
    QChar postCode;     // first digit of the codes of post grades
    const standards::Standard& postWages;
    const standards::Standard& scaleWages;
    int highestPlaced;                                  // scale that a placement reaches at most
    int lowestPost;                                     // regular posts are 11 to this one
    std::array<int, 10> lowestScales;                   // of the posts 9 to 18
    enum { Nothing, Grade, GradeAndWage } onProbation;  // stored beside the probation wage
    bool postsFirst = false;                            // of events on one day
    bool keepsUnitKind = true;                          // a new post takes C3010 from the one before
};

// Posts with post grades, and salary scales that rise by one each competent year.
class InstitutionStaff : public WageHistory {
  public:
    InstitutionStaff(ado::Connection& cn, standards::Standards& standards, int workingYear,
                     const InstitutionStaffKind& kind);

  protected:
    bool load() override;
    void confirm(State& state, int year) override;
    void addYear(int year) override;
    void appoint(const Event& event) override;
    void place(const Event& event) override;
    StoredState stored(size_t place) const override;
    QString postCode(const State& state) const override;
    void completePost(int id) override;
    QString toString(const State& state) const override;

  private:
    void loadPosts();
    double scaleWage(const QString& scale) const;
    double postWage(const QString& grade) const;

    const InstitutionStaffKind& kind_;
    bool geologic_ = false;
    double raise_ = 0;  // in thousandths
};

extern const InstitutionStaffKind institutionTechnicalWorkers, institutionOrdinaryWorkers, managementStaff,
    professionalStaff;

}  // namespace postmove

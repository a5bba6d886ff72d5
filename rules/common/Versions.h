#pragma once

namespace common {

// What an installation got with each version. Whoever changes what a fresh installation holds adds a line at
// the end; "suitedb upgrade" tells it.
inline constexpr const char* versions[] = {
    "Databases know their version and what they are there for",
    "Cards by template; changes of linked fields are noted",
    "Retirement ages, which rise since 2025",
    "Monthly totals of persons and wages for units",
    "Queries are kept with their names",
    "Reported wage changes are noted on both sides of their way",
    "Reminders name rises of salary scales",
    "Yearly totals of persons and wages for units",
    "Wage businesses show their persons on cards",
    "Approvals compare totals and allowances too",
    "Each wage amount stands in one place, from which formulas, approvals and transfers take it",
    "Probations, new posts and technical grades of all staff, and athletes' steps, are wage businesses",
    "Reported packages are kept until they are answered",
    "Every wage business has its forms, roster, statistics and card",
    "The reform of 2006 fills orders and wages, raises the retired and has its own cards",
    "The form of a unit names both kinds of its posts",
    "The wage of who comes from elsewhere has its increase",
    "Athletes who come from elsewhere have the form of their allowances",
    "On a server the rights of others follow the codes of their units, and nothing else",
    "The reform's card of institution staff shows their wage with its own raise",
    "A server looks for work tables of ended programs only where it matters",
    "A server keeps standards and rights closed on every way to them",
    "Who is due for a wage business is found sooner",
    "On a server a moved unit changes no formula that means something else by its code",
    "A server knows at once whether somebody wrote a table",
    "The years of a late wage step are counted from its date",
    "A rise that was missed is given from its own January",
    "Years for the next rise count alike everywhere, also after a post that lifted the salary scale",
    "The basic wage counts that of probation, and a pension's rise all its amounts",
    "An own raise rate is one formula, and the post of a confirmation begins on its day",
    "The basic wage counts that of probation, and a pension's rise all its amounts",
    "Workers on probation earn more after six months; amounts and months of probation are standards",
    "Approval forms and rosters show everything that a wage consists of, and every category has its papers",
    "The reform's cards have every field that decides a wage; years that it counted follow corrected dates",
    "An older package of records asks before it takes the place of newer ones",
    "Reports find persons who were moved since, and managers approve the wages of all categories",
    "A worker confirmed in a higher technical grade gets the step that a promotion gives there",
    "A missed grade comes before a later step, and a yearly rise pays no technical grade that is still to come",
    "Who is confirmed in a higher post gets its grade or scale, and apprentices get the wage after six months first",
    "On a server only those change persons and wages who have a function or a business for it",
    "On a server nobody changes the work tables of another one's program",
};

}  // namespace common

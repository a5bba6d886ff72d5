#pragma once

#include "ado/Connection.h"
#include "forms/Form.h"

namespace forms {

// The form as it is stored; an ado::Error when there is none.
Form formOf(ado::Connection& cn, int code);
Form cardOf(ado::Connection& cn, int id);  // cards have numbers of their own (mb_basicinfo)
// The texts of all forms and cards, in the order of their numbers.
QString allForms(ado::Connection& cn);

// Throws a Fault at the first field, set, name or function that isn't there.
void check(ado::Connection& cn, const Form& form);
// Checks the form and puts it in place of the one with its number.
void store(ado::Connection& cn, const Form& form);

}  // namespace forms

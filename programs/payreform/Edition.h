#pragma once

#include "staff/Edition.h"

namespace payreform {

// The personnel program for those whose wages are reformed: no wage businesses, and every field is shown.
staff::Edition edition();

}  // namespace payreform

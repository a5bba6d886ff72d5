#pragma once

#include "paydesk/Session.h"

namespace paydesk {

// Opens the window of a wage business inside the main window. Before the call session.business names the item
// and BusinessTypeCode its type; the caller shows what is thrown and takes the state back.
void ShowBusiness(Session& session, MainWindow& window);

}  // namespace paydesk

#include "components/Rowpad.h"

namespace components {

struct Rowpad::Private {};

Rowpad::Rowpad(QWidget* parent) : QWidget(parent), p_(std::make_unique<Private>()) {}
Rowpad::~Rowpad() = default;

}  // namespace components

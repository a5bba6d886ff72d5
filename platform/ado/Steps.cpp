#include "ado/Steps.h"

#include "ado/Error.h"

namespace ado {

void Steps::tell() const {
    Turn::Part::advance(double(done_) / count_);
    if (Turn::takeStop()) throw Error(tsql::Stopped, "已停止，数据没有改变。");
}

}  // namespace ado

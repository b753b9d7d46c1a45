// AccountForm: the sheet on which a player gives his account a login and a password.
#pragma once
#include <memory>

class SheetView;

namespace AccountForm {

std::shared_ptr<SheetView> Open();

}  // namespace AccountForm

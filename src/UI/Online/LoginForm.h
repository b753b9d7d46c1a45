// LoginForm: how a player takes his account to this phone, by its login and password.
#pragma once
#include <string>

#include "UI/Ui.h"

namespace CloudSave {

void LoginSheet(Action done = {});
void LoginForm(Ui& ui, Action ok = {});
std::string TypedLogin();
void HelpSheet();      // for those who have forgotten them
void PasswordSheet();  // sets another password

void InstallLogin();

}  // namespace CloudSave

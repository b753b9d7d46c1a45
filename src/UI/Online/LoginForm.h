// LoginForm: how a player takes his account to this phone, by its login and password.
#pragma once
#include <string>

#include "UI/Ui.h"

namespace CloudSave {

void LoginSheet(Action done = {});
void LoginForm(Ui& ui, Action ok = {});
std::string TypedLogin();
bool LoggingIn();      // he is at the form, or has begun to fill it in
void HelpSheet();      // for those who have forgotten them
void PasswordSheet();  // sets another password

void InstallLogin();

}  // namespace CloudSave

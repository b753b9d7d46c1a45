// StatusScreens: what covers the phone while the server cannot be played with. The phone shows and removes
// them by itself (UI/Phone/Hooks.h); each returns its root.
#pragma once
#include "UI/Ui.h"

namespace NetUi {

ObjectRef BlockScreen(ObjectRef parent);  // no connection
ObjectRef MaintenanceScreen(ObjectRef parent);
ObjectRef BanScreen(ObjectRef parent);
ObjectRef MovedScreen(ObjectRef parent);  // the account was opened on another phone
ObjectRef UpdateScreen(ObjectRef parent, bool required);
void UpdatePrompt();  // there is a newer version; this one still works
void OpenStore();

void InstallStatusScreens();

}  // namespace NetUi

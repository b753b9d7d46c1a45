// AppRegistry: every app of the phone, and the features that its frame loop serves. A new app or feature adds
// its line here and nowhere else.
#pragma once
#include <map>
#include <memory>

#include "UI/AppBase.h"

std::map<AppId, std::unique_ptr<AppBase>> MakeApps();  // one of each
void InstallFeatures();                                // fills PhoneHooks, once, before the phone is built

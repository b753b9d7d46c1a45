// Every app of the phone, and what features tell each other through hooks. A new app has its row
// in Apps.cpp, under its name from Core/AppId.h.
#pragma once
#include "UI/Phone.h"

Ref<Phone> StartPhone();  // with one of each app; once, after App::Start

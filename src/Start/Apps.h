// Every app of the phone, and what features tell each other through hooks. A new app or feature adds its line
// to Apps.cpp and nowhere else.
#pragma once
#include "UI/Phone.h"

Ref<Phone> StartPhone();  // with one of each app; once, after App::Start

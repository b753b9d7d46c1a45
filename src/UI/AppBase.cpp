#include "UI/AppBase.h"

#include "UI/Phone.h"

std::string AppBase::Title() const { return Phone::AppName(Id()); }

void AppBase::OpenNote(const std::string&, const std::string&) { Phone::I->OpenApp(Id()); }

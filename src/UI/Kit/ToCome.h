// ToCome: how the phone says that a part of it does not exist yet.
#pragma once
#include <string>

#include "Core/AppId.h"
#include "UI/Ui.h"

void ToCome(const std::string& what);  // in passing
void ToCome(Ui& ui, const std::string& what);

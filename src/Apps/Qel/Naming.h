// Naming: what the list of named things (Names.cpp) and its two forms (Renaming.cpp) share.
#pragma once
#include "Apps/Qel/OpenSheet.h"
#include "Net/Wire/WireOversight.h"
#include "UI/Ui.h"

namespace QelUi {

std::string Tagged(const NNamed& thing);                     // a club's or company's name with its tag
void NamedPicture(Ui& ui, const NNamed& thing, float size);  // a letter or its tag until the picture is there
void RenameSheet(const NNamed& thing, const OpenSheet& list);
void DeletePictureSheet(const NNamed& thing, const OpenSheet& list);
void NamesChanged(const OpenSheet& list);  // it asks again

}  // namespace QelUi

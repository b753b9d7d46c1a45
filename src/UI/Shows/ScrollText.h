// ScrollText: a text of any length in a column of fixed height. It takes the height that it needs, up to `most`;
// a longer one scrolls, so that what stands below it stays on the screen.
#pragma once
#include "UI/U.h"

struct ScrollTextArgs {
    int size = 15;
    float width = 300, most = 300;
    Color color = Engine::White.WithAlpha(0.86f);
    Align align = Align::UpperLeft;
    float lineSpacing = 1.1f;
};
void ScrollText(ObjectArg column, const std::string& text, const ScrollTextArgs& args);

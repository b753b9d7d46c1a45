/*
 * Connects the fund's two tabs to one shared answer from the server. Build waits for it, draws no
 * tab until it is there, and then hands the same state to the open tab.
 */
#include "Apps/Charity/CharityApp.h"

#include "Apps/Charity/Fund.h"

const Theme CharityApp::th = ::Theme::Make("#FF6B8B", "#3A1020", "#12060A", "#0A0507", "#170C10")
                                 .Luxe(&LuxMetal::Gold, "#1C0F14", "#080406");
Answer<NCharityRes> Fund::fund{"/api/charity", {.every = 10}};

void CharityApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#170A10", "#040203", {1, 0.4f, 0.55f, 0.11f}, {1, 0.82f, 0.45f, 0.05f});
}

void CharityApp::Build(Ui& ui) {
    const auto state = Fund::fund.Await(ui);
    if (!state) return;
    // Tab 1 is the board; any other value shows the page for giving.
    Tab == 1 ? Fund::Board(ui, *state) : Fund::Give(ui, *state);
}

/*
 * Holds the one shared answer about the player's career and chooses the page drawn from it. Build
 * waits for that answer and hands it to the page of the open tab, while Badge reads the last one
 * without waiting. Install ties server events to it: they expire the answer, and its arrival has
 * the service plate checked. The lookups at the end turn a service number into a key, and the key
 * into the metal and icon the pages share.
 */
#include "Apps/Career/CareerApp.h"

#include "Apps/Career/Career.h"
#include "Net/Link/Events.h"
#include "UI/Links.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

const Theme CareerApp::th = ::Theme::Make("#6E93FF", "#14244A", "#060B18", "#05070D", "#0E1424")
                                .Luxe(&LuxMetal::Gold, "#111A30", "#05080F");
Answer<NGsRes> Career::career{"/api/gs", {.every = 10}};

void CareerApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#0B1430", "#020409", {0.35f, 0.5f, 1, 0.12f}, {1, 0.85f, 0.45f, 0.05f});
}

void CareerApp::OnOpen() { Career::PaintBoards(); }

void CareerApp::Build(Ui& ui) {
    // Null until there is an answer to show; the pages take a reference, so none may be built
    // before this test.
    const auto state = Career::career.Await(ui);
    if (!state) return;
    switch (Tab) {
        case 1:
            return Career::Exchange(ui, *state);
        case 2:
            return Career::BookTab(ui, *state);
        default:
            return state->fac < 0 ? Career::Intro(ui, *state) : Career::Mine(ui, *state);
    }
}

// Something waits to be done: a shift or an arrest to be ended, a report to be filed.
int CareerApp::Badge() const {
    const auto state = Career::career.Last();
    if (!state || !state->ok || state->fac < 0) return 0;
    // A time of 0 means none is set and is never due. The moment itself counts: at 500, a time of
    // 500 is due.
    const auto due = [now = NetUi::Now()](int64_t at) { return at > 0 && now >= at; };
    // The sum is a truth value, so the badge is 1 at most, even when a shift and a report both
    // wait.
    return (state->duty >= 0 && due(state->dutyAt)) || (state->caseId && due(state->caseAt)) ||
           state->canPromote;
}

void CareerApp::Install() {
    Career::career.arrived = [](const NGsRes&) { Links::CheckServicePlate(false); };
    // A racket to be stopped, an arrest, a salary: whoever looks at his service sees it at once.
    Net::On("career", [](auto&) { Career::career.Expire(); });
    Net::On("notify", [](const NEvt& event) {
        if (Net::ParseApp(event.app) == AppId::Career) Career::career.Expire();
    });
}

namespace Career {

std::string KeyOf(int32_t service) {
    constexpr const char* keys[] = {"army", "mvd", "fsb", "mchs", "med", "gov", "opg"};
    // The place in the array is the service number in the server's data, so the order must not
    // change. The strings must match those in LookOf.
    return service >= 0 && service < static_cast<int32_t>(std::size(keys)) ? keys[service] : "";
}

namespace {

struct Look {
    const char* key;
    const LuxMetal& metal;
    Ic icon;
};
const Look& LookOf(const std::string& key) {
    static constexpr Look looks[] = {
        {"army", LuxMetal::Emerald, Ic::Flag}, {"mvd", LuxMetal::Sapphire, Ic::Shield},
        {"fsb", LuxMetal::Gunmetal, Ic::Eye},  {"mchs", LuxMetal::Ember, Ic::Fire},
        {"med", LuxMetal::Crimson, Ic::Heart}, {"gov", LuxMetal::Gold, Ic::Building},
        {"opg", LuxMetal::Copper, Ic::Hand},   {"", LuxMetal::Gold, Ic::Briefcase}};
    // The last row is the fallback for an unknown key and must stay last.
    for (auto& look : looks)
        if (key == look.key) return look;
    return looks[std::size(looks) - 1];
}

}  // namespace

const LuxMetal& MetalOf(const std::string& key) { return LookOf(key).metal; }
Ic IconOf(const std::string& key) { return LookOf(key).icon; }
std::string CaseKind(int32_t kind) { return kind == 0 ? "Рэкет" : "Рейдерский захват"; }

ListUi List(const Ui& ui, const LuxMetal& metal) { return Lux::List(ui, metal, CardTop, CardBottom); }
Ui Box(const Ui& ui, const LuxMetal& metal, float spacing, int pad, float dim) {
    return Lux::Box(ui, metal, 18, CardTop, CardBottom, pad, spacing, dim);
}

}  // namespace Career

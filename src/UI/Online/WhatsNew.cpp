/*
 * Fills a phone sheet with one card per release and keeps in the preferences the version whose
 * notes have been shown. Install hands AfterUnlock and MarkSeen to the phone's hooks. After an
 * unlock the stored version is compared with Net::Version, and when they differ the new one is
 * stored and the sheet opens with Build as its content.
 */
#include "UI/Online/WhatsNew.h"

#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "Game/Player/Rating.h"
#include "Net/Link/Versions.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

namespace WhatsNew {
namespace {

constexpr auto Pref = "wn_seen";  // the version whose notes were seen last
constexpr Color Gold = U::Hex("#FFD66B"), Blue = U::Hex("#5B8CFF");

void Card(Ui& ui, const Release& release, bool newest) {
    Ui card = ui.In(ui.Card(16, 6, newest ? U::Hex("#101A33") : ui.T.card));
    Ui head = card.In(card.Row());
    head.IconBadge(newest ? Ic::Star : Ic::History, newest ? Gold : Blue, 40, {.solid = true});
    head.TwoLine("Версия " + release.ver + (newest ? " · новое" : ""), release.date);
    card.W(release.title, 15, U::Wt::SemiBold, newest ? Gold : White);
    for (auto& item : release.items) card.W("•  " + item, 13, U::Wt::Regular, U::A(White, 0.86f));
}

}  // namespace

void Build(Ui& ui) {
    ui.Sub("Ваша версия игры — " + Net::Version + ". Обновления выходят в " + Game::StoreName() + ".", 12);
    // Addresses are compared here, so the loop must take references: a copy would never be the
    // newest.
    for (auto& release : Releases()) Card(ui, release, &release == &Releases().front());
    ui.Button("Понятно", ui.Close, {.icon = Ic::Check, .h = 48});
}

void Show() {
    static const auto theme = Theme::Dark("#5B8CFF", "#0A0B0F", "#15171C");
    if (Phone::I) Phone::I->Sheet("Что нового", Build, &theme);
}

void AfterUnlock() {
    // Without a registered player nothing is marked, so the notes wait for a later unlock.
    if (!Game::S || !Game::S->registered || !Phone::I || Prefs::Text(Pref) == Net::Version) return;
    MarkSeen();  // first: a game that ends while they are open does not bring them back
    Show();
}

void MarkSeen() {
    Prefs::Set(Pref, Net::Version);
    Prefs::Save();
}

void Install() {
    PhoneHooks::AfterUnlock = AfterUnlock;
    PhoneHooks::NewsSeen = MarkSeen;
}

}  // namespace WhatsNew

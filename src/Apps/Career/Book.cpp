// The service book: the third tab, and the same book in a player's profile.
#include "Apps/Career/Career.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace Career {
namespace {

// The most entries a profile shows; the tab goes up to NGsRes::BookLength instead.
constexpr size_t InProfile = 6;

// The badge at the head of an entry's row.
struct Mark {
    Ic icon;
    Color color;
};
// The kind of entry picks the icon, the service picks the colour. Only kind 1 is gold whatever the
// service. A kind not listed, 0 among them, gets the service's own icon, and a service number
// outside the table still gets the fallback look of LookOf.
Mark MarkOf(const NGsBook& entry) {
    const auto key = KeyOf(entry.f);
    const Color color = NetUi::ServiceColor(key);
    switch (entry.e) {
        case 1:
            return {Ic::Star, GoldHi};
        case 2:
            return {Ic::Cross, color};
        case 3:
            return {Ic::Swap, color};
        case 4:
            return {Ic::Reply, color};
        default:
            return {IconOf(key), color};
    }
}

// Cloth with a printed net, a rosette pressed into it, and the thread that holds the pages
void Binding(ObjectArg deco) {
    U::Stretch(U::Sprite(deco, Art::Guilloche(3), U::A(GoldHi, 0.07f), "Net", false));
    auto rosette = U::Sprite(deco, Art::Rosette(), U::A(GoldHi, 0.08f), "Rosette");
    U::Place(rosette, 0.5f, 0.5f, 0, 30, 210, 210);
    auto spine = U::Img(deco, Black.WithAlpha(0.28f), 0, "Spine");
    Lux::Abs(spine, 0, 0, 0, 1, 0, 0, 16, 0);
    constexpr int stitches = 14;
    for (int i = 0; i < stitches; i++) {
        // The half step centres each stitch in its own fourteenth of the spine: the first sits at
        // about 0.036 and the last at 0.964, so the margins at both ends are equal.
        const float at = (static_cast<float>(i) + 0.5f) / stitches;
        U::Place(U::Img(spine, U::A(GoldHi, 0.4f), 1, "Stitch"), 0.62f, at, 0, 0, 2, 8);
    }
}

// As a clerk leaves it: a little askew, in the service's ink
void Stamp(ObjectArg row, const std::string& key, int64_t seed) {
    const Color ink = U::A(NetUi::ServiceColor(key), 0.8f);
    // The layout measures this fixed cell, while the seal inside it is what turns. A tilted stamp
    // therefore takes no more room in the row than a straight one.
    auto place = U::New("Stamp", row);
    U::LE(place, {.h = 42, .w = 42, .flexW = 0, .minW = 42});
    auto seal = U::Place(U::New("Seal", place), 0.5f, 0.5f, 0, 0, 42, 42);
    // The remainder is 0 to 36 for a seed that is not negative, so the tilt stays within 18
    // degrees either way. A seed of 1000 leaves 1 and gives -17. BookList passes the entry's time,
    // so a stamp keeps its tilt each time the page is built, where a random one would jump.
    seal->rect.SetRotation(static_cast<float>(seed % 37) - 18);
    U::Stretch(U::Sprite(seal, Art::CircleBorder(), ink, "Ring"));
    U::Place(U::Sprite(seal, Art::CircleBorder(), ink, "Ring"), 0.5f, 0.5f, 0, 0, 34, 34);
    U::Place(U::Sprite(seal, Icons::Get(IconOf(key)), ink, "Arms"), 0.5f, 0.5f, 0, 0, 19, 19);
}

void Cover(Ui& ui, const NGsRes& state) {
    auto panel = Lux::Panel(ui, M, U::Hex("#1A2238"), U::Hex("#070A12"), {1, 0.85f, 0.45f, 0.1f}, 18, 6);
    Binding(panel.deco);
    Lux::T(panel.Root, Lux::Track("Трудовая книжка"), 10, GoldHi, Align::MiddleCenter, U::Wt::SemiBold);
    // Net::Me may be null. The cover is drawn all the same, with a dash for the nick and 0 for the
    // number.
    panel.W(Net::Me ? Literal(Net::Me->nick) : "—", 22, U::Wt::Bold, White, Align::MiddleCenter);
    panel.W("Серия ТК-П № " + Fmt::Digits(Net::Me ? Net::Me->id : 0, 6), 12, U::Wt::Regular, Lux::Dim,
            Align::MiddleCenter);
    Lux::Ornament(panel.Root, M, 180);
    Lux::Stats(panel, M,
               {{"Записей", std::to_string(state.book.size()), White},
                {"Благодарностей", std::to_string(state.thanks), GoldHi},
                {"Сейчас", state.fac < 0 ? "—" : Literal(state.facName), Blue}});
}

}  // namespace

// Shared by the tab and the profile. Entries appear in the order they came, from the front, and
// the smaller of limit and size ends the loop, so a short or empty book is fine.
void BookList(Ui& ui, const std::vector<NGsBook>& entries, const LuxMetal& metal, size_t most) {
    auto list = List(ui, metal);
    for (size_t i = 0; i < std::min(most, entries.size()); i++) {
        const auto& entry = entries[i];
        const auto mark = MarkOf(entry);
        Ui row = list.Custom();
        row = row.In(row.Row(-1, 12));
        U::LE(row.Root, {.minH = 52});
        row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 8, 8});
        row.IconBadge(mark.icon, mark.color, 30);
        Ui column = row.In(row.Group(2));
        // No width of its own but all of the flexible one: the text gets what the badge and the
        // stamp leave, and a long entry cannot claim their room.
        U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
        column.W(Clock::Format(static_cast<double>(entry.t), "dd.MM.yyyy · HH:mm"), 11, U::Wt::SemiBold,
                 U::A(NetUi::ServiceColor(KeyOf(entry.f)), 0.95f));
        column.W(Literal(entry.x), 13, U::Wt::Regular, White);
        // The same service key colours the date and the stamp, and the entry's time serves as the
        // seed of the tilt.
        Stamp(row.Root, KeyOf(entry.f), entry.t);
    }
}

void BookTab(Ui& ui, const NGsRes& state) {
    Cover(ui, state);
    // The cover stands above an empty book too. The return keeps the heading and the closing line,
    // which repeats the sentence in the box, off the page.
    if (state.book.empty()) {
        Ui box = Box(ui, M, 6);
        box.W(
            "Записей пока нет — поступите на службу на бирже. Трудовую книжку видят другие игроки в вашем "
            "профиле.",
            13, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
        return;
    }
    // The count is turned into text now and captured by value, so the heading does not reach into
    // the state later.
    Lux::Header(ui, "Записи", "Сведения о работе", Blue,
                [count = std::to_string(state.book.size())] { return count; });
    BookList(ui, state.book, M, NGsRes::BookLength);
    ui.Sub("Трудовую книжку видят другие игроки в вашем профиле.");
}

}  // namespace Career

// On other apps' pages -------------------------------------------------------------------------------------

void CareerApp::ProfileBook(Ui& ui, const NPlayer& player, bool me) {
    // A stranger's profile shows the section only if he has entries or serves now. His own always
    // has it, since it also holds the way into the app.
    if (player.gsB.empty() && player.gsN.empty() && !me) return;
    ui.Section("Трудовая книжка");
    // The present service comes from the player's own fields, not from the last entry of the book,
    // so it can be shown even when the book is empty.
    if (!player.gsN.empty()) {
        const Color color = NetUi::ServiceColor(player.gsK);
        Ui row = ui.In(ui.Row(-1, 8));
        row.IconBadge(Career::IconOf(player.gsK), color, 30);
        row.TwoLine(Literal(player.gsN), "Служит сейчас", 15, White, color);
    }
    // The hint on where to get a job is only for the owner. The list below takes the metal of the
    // present service, and a key that is not in the table of looks gives gold.
    if (player.gsB.empty())
        ui.Sub(me ? "Записей пока нет — устройтесь в приложении «Служба» (папка «Бизнес»)." : "Записей нет.");
    else
        Career::BookList(ui, player.gsB, Career::MetalOf(player.gsK), Career::InProfile);
    if (!me) return;
    ui.Button("Открыть «Службу»",
              [close = ui.Close] {
                  // The close handler is copied from the page and may be empty, hence the test.
                  // What he is looking at is closed before the app opens.
                  if (close) close();
                  Phone::I->OpenApp(AppId::Career);
              },
              Btn::Glass, {.icon = Ic::Shield, .h = 42});
}

void CareerApp::Promo(Ui& ui) {
    using namespace Career;
    auto box = Lux::Box(ui, M, 18, CardTop, CardBottom, 14, 6, 0.95f);
    Ui row = box.In(box.Row(46, 12));
    Lux::EmblemLE(row.Root, M, Ic::Shield, 42);
    Ui column = row.In(row.Group(2));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W("Служба — официальное трудоустройство", 14, U::Wt::SemiBold, White);
    // There may be no answer yet. The card does not wait for one and then shows the general line,
    // as it does for someone without a service.
    const auto state = career.Last();
    column.W(state && state->fac >= 0
                 ? Literal(state->pill) + " · оклад " + Fmt::Short(state->pay)
                 : "МВД, ФСБ, МЧС, армия, медицина, Правительство, ОПГ — звания и зарплата",
             12, U::Wt::Regular, Lux::Dim);
    row.Icon(Icons::Get(Ic::ChevronR), 14, Lux::Dim);
    U::Pressable(box.rim, [] { Phone::I->OpenApp(AppId::Career); }, 0.98f);
}

/*
 * Shows the agreement, the rules and the privacy policy as three tabs of one page, and records
 * that the player accepts them. Show stores its arguments in the shared page state and builds the
 * screen from it, so that state has to be set before the bars are made. With an accept action the
 * way out leads through ConfirmAcceptance, which stores the version, closes the page and runs the
 * action. Without one the page only offers to close. Install hands these functions to the phone as
 * hooks.
 */
#include "UI/FirstRun/Terms.h"

#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Net/Link/Session.h"
#include "UI/FirstRun/Rules.h"
#include "UI/Kit/ScrollColumn.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

namespace Terms {
namespace {

const Color Bg = U::Hex("#000000"), Bar = U::Hex("#121214"), Seg = U::Hex("#1C1C1E"),
            SegOn = U::Hex("#636366"), Blue = U::Hex("#0A84FF"), Text = White, Sub = U::Hex("#98989F"),
            Hair = U::Hex("#38383A");

enum Tab { AgreementTab, RulesTab, PrivacyTab, TabCount };
constexpr const char* TabNames[TabCount] = {"Соглашение", "Правила", "Приватность"};

// The open page, and with what it was opened.
struct {
    ObjectRef root;
    int tab = AgreementTab;
    bool isNew = false;  // the player accepted an earlier version
    ObjectRef layer;
    Action accept;
    bool canDecline = true;
    Ref<ScrollView> scroll;
    Ref<Image> knobs[TabCount];
} page;

// Fades the page in over a quarter of a second while it rises from 60 below, slowing towards the
// end: after 0.125 s alpha is 0.5 and the offset is -60 * 0.25 = -15. The min makes the last value
// exactly 1, which ends the loop.
Task RiseIn(ObjectRef root) {
    auto group = root->GetOrAdd<Group>();
    for (double start = Clock::Now();; co_await NextFrame()) {
        float a = std::min(1.0f, 4 * static_cast<float>(Clock::Now() - start));
        group->SetAlpha(a);
        root->rect.SetPosition({0, -60 * (1 - a) * (1 - a)});
        if (a == 1) co_return;
    }
}

// The texts

void Paragraph(ObjectArg column, std::string_view line) {
    // The marks and the spaces after them are cut off, so "# Title" shows as "Title". A heading
    // needs some text after its marks.
    if (line.starts_with('#')) {
        U::LE(U::New("Space", column), 6);
        line.remove_prefix(line.find_first_not_of("# "));
        U::TxtW(column, line, 17, Text, Align::UpperLeft, U::Wt::SemiBold)->SetLineSpacing(1);
        return;
    }
    const auto contact =
        ContactEmail.empty() ? "адрес поддержки указан на странице игры в магазине приложений" : ContactEmail;
    U::TxtW(column, Strings::Replace(line, "{email}", contact), 15, U::Hex("#EBEBF5"), Align::UpperLeft,
            U::Wt::Regular)
        ->SetLineSpacing(1.12f);
}

void Fill(ObjectArg column) {
    U::Clear(column);
    // Stops a scroll that is still running and goes back to the top; otherwise the new tab would
    // open at the place where the last one was left.
    page.scroll->velocity = {};
    column->rect.SetPosition({0, 0});
    // The rules bring their own layout; the other two tabs share the title, the date and the
    // paragraphs below.
    if (page.tab == RulesTab) return Rules::Render(column, page.isNew);

    const bool privacy = page.tab == PrivacyTab;
    U::TxtW(column, privacy ? "Политика конфиденциальности" : "Пользовательское соглашение", 30, Text,
            Align::UpperLeft, U::Wt::Bold);
    U::TxtW(column, "Игра «Вендаро Diza в России» · редакция от " + std::string(Updated), 13, Sub,
            Align::UpperLeft, U::Wt::Regular);
    for (auto line : privacy ? Privacy : Agreement) Paragraph(column, line);
}

// Needs the knobs that Segments has stored in the page.
void PaintSegments() {
    for (int i = 0; i < TabCount; i++) page.knobs[i]->SetColor(i == page.tab ? SegOn : Clear);
}

// The bars

void Segments(ObjectArg bar) {
    auto control = U::Place(U::Img(bar, Seg, 9, "Segments"), 0.5f, 1, 0, -(Phone::I->StatusH + 46), 340, 32);
    U::HL(control, 0, 2, 2, 2, 2, Align::MiddleCenter, true)->SetExpand(true, true);
    for (int i = 0; i < TabCount; i++) {
        auto knob = page.knobs[i] = U::Img(control, Clear, 7, "Segment");
        // No width of its own and an equal share of the rest, so the three segments are equally
        // wide whatever their labels.
        U::LE(knob, {.w = 0, .flexW = 1, .minW = 0});
        U::Stretch(U::TxtW(knob, TabNames[i], 13, Text, Align::MiddleCenter, U::Wt::SemiBold));
        U::Clickable(
            knob,
            [i] {
                // The tab is set first because both calls below read it.
                page.tab = i;
                PaintSegments();
                Fill(page.scroll->content);
            },
            false);
    }
}

void TextButton(ObjectRef place, std::string_view label, Align align, U::Wt weight, Action action) {
    U::Stretch(U::TxtW(place, label, 17, Blue, align, weight));
    U::Clickable(place, std::move(action));
}

void TopBar() {
    const float status = Phone::I->StatusH;
    auto bar = U::Img(page.root, Bar, 0, "TopBar");
    U::TopStrip(bar, 0, status + 96);
    bar->SetTouchable(true);
    auto title = U::TxtW(bar, "Условия и положения", 17, Text, Align::MiddleCenter, U::Wt::SemiBold);
    U::Place(title, 0.5f, 1, 0, -status, 300, 44);
    if (!page.accept)
        TextButton(U::Place(U::New("Done", bar), 1, 1, -16, -status, 80, 44), "Готово", Align::MiddleRight,
                   U::Wt::SemiBold, Close);
    Segments(bar);
    U::BottomStrip(U::Img(bar, Hair, 0, "Line"), 0, 1);
}

// Only explains: the page stays open and keeps its accept action.
void ExplainRefusal() {
    Phone::I->Alert("Без согласия играть нельзя",
                    "Вендаро Diza — онлайн-игра. Чтобы играть, нужно принять Пользовательское соглашение, "
                    "Правила игры и Политику конфиденциальности.",
                    {{"Понятно", {}, Btn::Primary}});
}

void ConfirmAcceptance() {
    // The action is copied into the handler, so it doesn't depend on the page once that is closed.
    // Acceptance is stored before it runs, so the action already finds Accepted() true.
    auto confirmed = [accept = page.accept] {
        Accept();
        Close();
        if (accept) accept();
    };
    Phone::I->Alert(
        "Условия и положения",
        "Я прочитал(а) и принимаю Пользовательское соглашение, Правила игры и Политику конфиденциальности, "
        "подтверждаю, что мне исполнилось 16 лет.",
        {{"Отмена", {}, Btn::Ghost}, {"Принимаю", confirmed, Btn::Primary}});
}

// The bar has three forms: a line with the version for a reader who has accepted, nothing for a
// reader who hasn't, and the buttons when acceptance is asked.
void Toolbar() {
    auto bar = U::Img(page.root, Bar, 0, "Toolbar");
    U::BottomStrip(bar, 0, Phone::I->BottomSafe + 50);
    bar->SetTouchable(true);
    U::TopStrip(U::Img(bar, Hair, 0, "Line"), 0, 1);
    if (!page.accept) {
        if (!Accepted()) return;
        auto text = U::TxtW(bar, "Вы приняли условия · версия " + std::to_string(Version), 13, Sub,
                            Align::MiddleCenter, U::Wt::Regular);
        U::Place(text, 0.5f, 1, 0, -10, 360, 30);
        return;
    }
    if (page.canDecline)
        TextButton(U::Place(U::New("Decline", bar), 0, 1, 20, -5, 160, 40), "Не принимаю", Align::MiddleLeft,
                   U::Wt::Regular, ExplainRefusal);
    TextButton(U::Place(U::New("Accept", bar), 1, 1, -20, -5, 160, 40), "Принимаю", Align::MiddleRight,
               U::Wt::SemiBold, ConfirmAcceptance);
}

}  // namespace

// Raising Version asks the players again: a stored 1 is less than 2 and no longer counts.
bool Accepted() { return Prefs::Number("vendaro_terms") >= Version; }
bool Open() { return static_cast<bool>(page.root); }

void Show(ObjectArg layer, Action onAccept, bool canDecline, int startTab) {
    Close();
    page.layer = layer.Get();
    page.accept = std::move(onAccept);
    page.canDecline = canDecline;
    // Only a stored 1 counts as an earlier acceptance, and only when the player is asked again. He
    // then starts on the rules, unless the caller names a tab.
    page.isNew = page.accept && Prefs::Number("vendaro_terms") == 1;
    if (startTab < 0) startTab = page.isNew ? RulesTab : AgreementTab;
    page.tab = std::min(startTab, TabCount - 1);

    page.root = U::Stretch(U::New("Terms", layer));
    BackKey::On(page.root, page.accept ? Action() : Close);  // the player is asked, or only reads
    auto ground = U::Img(page.root, Bg, 0, "Ground");
    U::Stretch(ground);
    // Catches the touches that would otherwise reach what lies under the page.
    ground->SetTouchable(true);
    // The 96 and the 50 are the heights of TopBar and Toolbar without the phone's own bars. Change
    // them together, or text slips under a bar or leaves a gap.
    auto area =
        U::Stretch(U::New("Area", page.root), 0, Phone::I->StatusH + 96, 0, Phone::I->BottomSafe + 50);
    page.scroll = ScrollColumn(area, 10, {20, 20, 18, 30});
    // TopBar creates the segments, so it has to come before PaintSegments.
    TopBar();
    Toolbar();
    PaintSegments();
    Fill(page.scroll->content);
    page.root->Run([root = page.root] { return RiseIn(root); });
}

void Accept() {
    // Saved on the device before the server is told, so Accepted() doesn't wait for an answer.
    Prefs::Set("vendaro_terms", Version);
    Prefs::Save();
    Net::TermsAccepted(Version);
}

void Close() {
    if (page.root) page.root->Destroy();
}

void Rebuild() {
    // Show takes the action by value, so it has its own copy before it overwrites page.accept. The
    // tab is passed on and stays the same, but the text starts from the top again.
    if (Open() && page.layer) Show(page.layer, page.accept, page.canDecline, page.tab);
}

void Install() {
    PhoneHooks::TermsAccepted = Accepted;
    PhoneHooks::TermsOpen = Open;
    // Opened through the hook, the page can be declined and chooses its first tab itself.
    PhoneHooks::ShowTerms = [](ObjectRef layer, Action accepted) { Show(layer, std::move(accepted)); };
    PhoneHooks::RebuildTerms = Rebuild;
}

}  // namespace Terms

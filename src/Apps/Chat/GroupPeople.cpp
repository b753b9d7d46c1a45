// New groups, and new members of a group: both choose from the same list of people.
#include <algorithm>

#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/Faces.h"
#include "Apps/Chat/TgGroups.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;
using Strings::Literal;

namespace TgGroups {
namespace {

// What the player has chosen on the open sheet
struct Choice {
    // The nick is kept beside the id, because a player found by number need not be among the
    // contacts, and the chips have to name him.
    struct Person {
        int64_t id;
        std::string nick;
    };
    std::vector<Person> chosen;  // in the order in which they were chosen
    std::vector<int64_t> skip;   // who is in the group already
    std::string idText;
    // Of a new group
    std::string title;
    // Colour 1 with glyph 1. Create replaces it, and the sheet for adding members does not use it.
    int32_t av = 101;

    bool Has(int64_t id) const { return std::ranges::find(chosen, id, &Person::id) != chosen.end(); }
    // Removes the person if present, otherwise adds him at the end: with 7 and 9 chosen, toggling
    // 7 leaves 9, and toggling it again gives 9, 7. The nick matters only when he is added.
    void Toggle(int64_t id, const std::string& nick) {
        if (!std::erase_if(chosen, [=](auto& person) { return person.id == id; }))
            chosen.push_back({id, nick});
    }
    std::vector<int64_t> Ids() const {
        std::vector<int64_t> ids;
        for (auto& person : chosen) ids.push_back(person.id);
        return ids;
    }
};
using ChoicePtr = std::shared_ptr<Choice>;

// Stands outside the sheet, so a request under way still blocks the button if the sheet is closed
// and opened again.
ServerAction<NGroupRes> creating;

void Refuse(const std::string& why) { Phone::I->Toast(Literal(why), true); }

// By his number -------------------------------------------------------------------------------------------

void FindById(const ChoicePtr& choice, const Action& refresh) {
    // Empty text and text that is not a number both become 0 and fall under the next check,
    // together with negative numbers.
    const int64_t id = Strings::ToInt(Strings::Trim(choice->idText)).value_or(0);
    if (id < 1) return Refuse("Введите ID игрока — он есть в его профиле");
    // Comes before the skip list, which for a new group holds the player's own id: the other way
    // round he would read that he is in the group already.
    if (Net::Me && id == Net::Me->id) return Refuse("Это ваш ID");
    if (std::ranges::find(choice->skip, id) != choice->skip.end()) return Refuse("Этот игрок уже в группе");
    Net::Get<NPlayerRes>("/api/players/" + std::to_string(id), [=](auto reply) {
        if (!reply->ok || !reply->player) return Refuse("Игрок с ID " + std::to_string(id) + " не найден");
        // The test is needed because Toggle would take out somebody who is chosen already, for
        // instance when the same number is looked up twice.
        if (!choice->Has(id)) choice->Toggle(id, reply->player->nick);
        choice->idText.clear();
        Sfx::Click();
        refresh();
    });
}

void ById(Ui& ui, const ChoicePtr& choice) {
    ui.Caption("Добавить по ID");
    Ui row = ui.In(ui.Row(46, 8));
    // The text is stored at every keystroke, so it outlives a rebuild of the sheet. Twelve digits
    // fit easily into the 64-bit id.
    auto input =
        row.Input("ID игрока", choice->idText, [=](auto& text) { choice->idText = text; },
                  {.limit = 12, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::Search});
    U::LE(input, {.h = 46, .w = 0, .flexW = 1});
    row.SmallButton("Найти", [=, refresh = ui.Refresh] { FindById(choice, refresh); }, Btn::Primary,
                    {.h = 40, .w = 84});
}

// Shows the chosen people, those found by number too, who may have no row in the contacts below.
// With nobody chosen it adds nothing, not even the caption.
void Chips(Ui& ui, const ChoicePtr& choice) {
    if (choice->chosen.empty()) return;
    ui.Caption("Выбрано · " + std::to_string(choice->chosen.size()));
    auto flow = ui.Flow();
    for (auto& [id, nick] : choice->chosen) {
        auto chip = U::Img(flow, U::A(ui.T.accent, 0.22f), 15, "Chip");
        U::HL(chip, 6, 12, 8, 6, 6);
        U::TxtW(chip, Literal(nick), 13, White, Align::MiddleLeft, U::Wt::Medium)->SetWrap(false);
        U::LE(U::Sprite(chip, Icons::Get(Ic::Cross), U::A(White, 0.7f)), {.h = 12, .w = 12, .flexW = 0});
        // The id is copied, since the loop's references into chosen are no longer good when the
        // tap comes, and Toggle erases that element. The empty nick is never stored: a person with
        // a chip is chosen, so Toggle removes him.
        U::Clickable(chip, [=, id = id, refresh = ui.Refresh] {
            choice->Toggle(id, "");
            refresh();
        });
    }
}

// From the contacts ---------------------------------------------------------------------------------------

void Check(ObjectArg row, bool on, Color accent) {
    // On is a filled disc with a tick; off is a clear one with a border of the same radius, so the
    // row does not shift when it is tapped.
    auto check = U::Place(U::Img(row, on ? accent : Engine::Clear, 12, "Check"), 1, 0.5f, -16, 0, 24, 24);
    if (on)
        U::Stretch(U::Sprite(check, Icons::Get(Ic::Check), White), 5, 5, 5, 5);
    else
        Ui::Border(check, 12, 0.35f);
}

void ContactRow(Ui& card, const NPlayer& p, const ChoicePtr& choice, bool last) {
    auto row = Faces::Row(card, 56);
    // A copy with role 0 goes to Faces::Avatar, which hands the role on to Frames::Decorate. The
    // nick below is white for the same plain look.
    NPlayer plain = p;
    plain.role = 0;
    Faces::Avatar(row, plain, 40, card.T.card);
    Faces::Line(row, p.nick, 15, White, U::Wt::SemiBold, {.left = 64, .right = 56, .bottom = 0, .top = 20},
                Align::MiddleLeft);
    Faces::Line(row, p.online ? "в сети" : "ID " + std::to_string(p.id) + " · ур. " + std::to_string(p.level),
                12, p.online ? TgChat::Blue : TgChat::Sub, U::Wt::Regular,
                {.left = 64, .right = 56, .bottom = -18, .top = 0}, Align::MiddleLeft);
    Check(row, choice->Has(p.id), card.T.accent);
    if (!last) Faces::Separator(row, 64);
    U::Pressable(
        row,
        [=, id = p.id, nick = p.nick, refresh = card.Refresh] {
            choice->Toggle(id, nick);
            refresh();
        },
        0.985f);
}

// Shared by the sheets for a new group and for new members; they differ in choice->skip. The
// search by number and the chips come before the wait for contacts, so they can be used while
// those are loading.
void PeoplePicker(Ui& ui, const ChoicePtr& choice) {
    ById(ui, choice);
    Chips(ui, choice);
    // Without loaded contacts this is the heading over the waiting state. Once they are there, the
    // caption with their number takes its place.
    if (!Net::Social) ui.Caption("Контакты");
    const auto social = ChatApp::people.Await(ui);
    if (!social) return;
    std::vector<NPlayer> contacts;
    // Leaves out those in skip, so the number in the caption counts people who can still be
    // chosen: of 10 contacts with 3 in the group it says 7.
    std::ranges::copy_if(social->contacts, std::back_inserter(contacts), [&](auto& player) {
        return std::ranges::find(choice->skip, player.id) == choice->skip.end();
    });
    ui.Caption("Контакты · " + std::to_string(contacts.size()));
    if (contacts.empty())
        return void(
            ui.Sub("Контактов нет — добавьте игрока по ID выше. Контакты пополняются из профиля игрока → "
                   "«Добавить в контакты».",
                   12));
    Ui card = ui.In(Faces::Card(ui));
    for (auto& player : contacts) ContactRow(card, player, choice, &player == &contacts.back());
}

void OpenSheet(const std::string& title, const Ui::Build& build) {
    Phone::I->Sheet(title, build, &ChatApp::th);
}

// A new group ---------------------------------------------------------------------------------------------

void DoCreate(const ChoicePtr& choice, const Ui& sheet) {
    // Checked at the tap, not while typing, so the button stays enabled with a title that is too
    // short and the player is told why.
    const auto title = Strings::Trim(choice->title);
    if (Strings::Length(title) < NGroupReq::ShortestTitle)
        return Refuse("Введите название группы — от " + std::to_string(NGroupReq::ShortestTitle) +
                      " символов");
    const NGroupReq request{.title = title, .av = choice->av, .ids = choice->Ids()};
    creating.Ask("/api/groups/create", request, [sheet](auto& reply) {
        // Without a group in the reply the sheet stays open with everything chosen. Otherwise the
        // group is passed to Changed before its channel is opened.
        if (!reply->group) return;
        Changed(reply->group);
        sheet.Close();
        Sfx::Win();
        // The reply may come after the player has gone to another app; then the chat is not pushed
        // in front of him.
        if (Phone::CurrentApp() == AppId::Chat)
            ChatApp::OpenChannel(reply->group->channel, reply->group->title);
    });
}

std::string CreateLabel(const Choice& choice) {
    if (creating) return "Создаём…";
    if (choice.chosen.empty()) return "Создать группу";
    // One more than chosen, for the player himself, whom skip keeps out of the list: two chosen
    // people make "3 участника".
    const auto all = static_cast<int64_t>(choice.chosen.size()) + 1;
    return "Создать группу · " + std::to_string(all) + " " +
           Fmt::Plural(all, "участник", "участника", "участников");
}

// Runs again on each refresh, with all input kept in choice. Picking a colour or a person, or
// finishing the title, leads to a refresh that brings picture, ticks and label into step.
void CreateBody(Ui& ui, const ChoicePtr& choice) {
    AvatarPicker(ui, choice->av, choice->title, [=, refresh = ui.Refresh](int32_t av) {
        choice->av = av;
        refresh();
    });
    auto input = ui.Input("Название группы", choice->title, [=](auto& text) { choice->title = text; },
                          {.limit = NGroupReq::LongestTitle, .icon = Ic::Edit});
    input->onEndEdit = [refresh = ui.Refresh](auto&) { refresh(); };
    PeoplePicker(ui, choice);
    ui.Space(4);
    ui.Button(CreateLabel(*choice), [=] { DoCreate(choice, ui); }, {.icon = Ic::Users, .enabled = !creating});
    ui.Sub(
        "Вы станете создателем и владельцем группы: сможете менять название и аватар, добавлять и удалять "
        "участников, назначать администраторов. Участники могут дарить друг другу деньги и созваниваться — "
        "до " +
            std::to_string(MostInCall) + " человек в одном звонке.",
        11);
}

// Checks for an empty choice again, though the button is disabled then. After the request the
// sheet closes before done refreshes what lies under it.
void Add(const View& group, const ChoicePtr& choice, const Ui& sheet, const Action& done) {
    if (choice->chosen.empty()) return Refuse("Выберите хотя бы одного игрока");
    Act("/api/groups/add", {.id = group->id, .ids = choice->Ids()},
        "Добавлено: " + std::to_string(choice->chosen.size()), [=] {
            sheet.Close();
            Sfx::Win();
            done();
        });
}

}  // namespace

void Create() {
    // Has to come first, as the lines below use Net::Me without a test.
    if (auto why = Net::NeedOnline(); !why.empty()) return Refuse(why);
    auto choice = std::make_shared<Choice>();
    // A multiple of 100 leaves the glyph at 0, so a new group starts with its initials on a random
    // colour.
    choice->av = Game::R.Range(0, 10) * 100;
    choice->skip = {Net::Me->id};
    OpenSheet("Новая группа", [choice](Ui& ui) { CreateBody(ui, choice); });
}

// The members are copied into skip once, when the sheet opens. done is taken by value because the
// closures keep it until the people are added.
void AddPeople(const View& group, Action done) {
    auto choice = std::make_shared<Choice>();
    for (auto& member : group->members) choice->skip.push_back(member.id);
    OpenSheet("Добавить в «" + Literal(group->title) + "»", [=](Ui& ui) {
        PeoplePicker(ui, choice);
        ui.Space(4);
        const auto count = choice->chosen.size();
        ui.Button(count ? "Добавить · " + std::to_string(count) : "Выберите игроков",
                  [=] { Add(group, choice, ui, done); }, {.icon = Ic::Plus, .enabled = count > 0});
    });
}

}  // namespace TgGroups

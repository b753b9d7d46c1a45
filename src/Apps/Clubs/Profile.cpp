// The club's settings, for those who lead it: its picture, name, rules of joining and colour.
#include <algorithm>

#include "Apps/Clubs/Joining.h"
#include "Apps/Clubs/OwnClub.h"
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/Sync/ClubPerks.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Trim;

namespace {

using App = ClubsApp;

// What the sheet changes; `club` is what it looks like now.
struct Edit {
    // A copy of the club, not a reference: the sheet outlives the call that opened it. SendLogo
    // updates its logo once the server has taken a new one.
    NClub club;
    // Collects what the fields hold. Nothing of it reaches the server before Save.
    NClubReq wish;
    bool president = false;
};
using EditPtr = std::shared_ptr<Edit>;

// One shared Edit serves the redraws of the sheet, its buttons and the replies still on their way,
// and lives until the last of them lets go.
EditPtr Begin(const NClub& club) {
    auto edit = std::make_shared<Edit>(Edit{club, {}, club.myRank >= OwnClub::President});
    edit->wish.name = club.name;
    edit->wish.tag = club.tag;
    edit->wish.desc = club.desc;
    // A club without a colour starts with the first of the palette, so the preview has one to
    // show.
    edit->wish.color = club.color.empty() ? std::string(App::ClubColors[0]) : club.color;
    // Rules uses the mode as an index into its texts, so it has to start as one of the known
    // modes.
    edit->wish.joinMode = static_cast<int32_t>(Joining::Known(club.joinMode));
    edit->wish.minLevel = club.minLevel;
    return edit;
}

// The picture -----------------------------------------------------------------------------------------------

void SendLogo(const EditPtr& edit, const std::string& jpeg, const Action& refresh) {
    // An empty `jpeg` stands for removing the picture, which is why both buttons of Picture end
    // here. The picture is sent at once and does not wait for Save.
    OwnClub::asking.Ask("/api/club/logo", NClubReq{.data = Crypto::Base64(jpeg)}, [=](auto& reply) {
        // The new logo number comes from the server's reply; if that holds no club, the old number
        // stays. The sheet is refreshed last, after the number is set.
        if (jpeg.empty())
            edit->club.logo = 0;
        else if (reply->club)
            edit->club.logo = reply->club->logo;
        App::LoadClubs();
        if (!jpeg.empty()) Sfx::Win();
        Phone::I->Toast(jpeg.empty() ? "Аватарка убрана" : "Аватарка клуба обновлена");
        refresh();
    });
}

void PickLogo(const EditPtr& edit, const Action& refresh) {
    AvatarPhotos::PickLogo([=](const std::string& jpeg) { SendLogo(edit, jpeg, refresh); });
}

void Picture(Ui& ui, const EditPtr& edit) {
    Ui card = ui.In(ui.Card());
    Ui row = card.In(card.Row(-1, 12));
    // Works on a copy, so the unsaved colour and tag show in the logo without touching
    // `edit->club`.
    NClub preview = edit->club;
    preview.color = edit->wish.color;
    // While the tag field is empty the old tag stays in the preview. Capitals are for show: "abc"
    // appears as "ABC", but the wish keeps what was typed.
    if (!edit->wish.tag.empty()) preview.tag = Strings::Upper(edit->wish.tag);
    App::Logo(row, preview, 72);
    Ui texts = row.In(row.Group(2));
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    texts.W("Аватарка клуба", 15, U::Wt::SemiBold);
    texts.Sub("Квадратная картинка: эмблема, логотип или фото машины клуба", 12);
    Ui buttons = card.In(card.Row(40, 8));
    const bool has = edit->club.logo > 0;
    const auto& asking = OwnClub::asking;
    buttons.FlexButton(asking.Does("/logo") ? "Отправляем…"
                       : has                ? "Сменить"
                                            : "Загрузить",
                       [edit, again = ui.Refresh] { PickLogo(edit, again); },
                       {.icon = Ic::Camera, .enabled = !asking, .h = 40, .textSize = 14});
    if (has)
        buttons.FlexButton("Убрать", [edit, again = ui.Refresh] { SendLogo(edit, "", again); }, Btn::Glass,
                           {.icon = Ic::Trash, .enabled = !asking, .h = 40, .textSize = 14});
}

// The texts and rules ---------------------------------------------------------------------------------------

void Names(Ui& ui, const EditPtr& edit) {
    App::Sec(ui, "Название и тег");
    if (!edit->president) ui.Sub("Название и тег меняет только президент.", 12);
    auto name = ui.Input("Название клуба", edit->wish.name, [edit](auto& text) { edit->wish.name = text; },
                         {.limit = NClub::LongestName, .icon = Ic::Users});
    auto tag = ui.Input(OwnClub::TagHint(), edit->wish.tag, [edit](auto& text) { edit->wish.tag = text; },
                        {.limit = NClub::LongestTag,
                         .content = static_cast<int>(InputField::Content::LettersAndDigits),
                         .icon = Ic::Tag});
    for (auto& field : {name, tag}) {
        // Those below president see both fields greyed and locked. Save still sends the name and
        // tag, which then are the ones Begin put in.
        field->interactable = edit->president;
        if (!edit->president) field->text->SetColor(ui.T.sub);
    }
    tag->onEndEdit = [refresh = ui.Refresh](auto&) { refresh(); };  // the sign shows the new one
}

// Up to ten in single steps, then in fives
int32_t Lower(int32_t level) { return std::max(0, level - (level > 10 ? 5 : 1)); }
// The limits differ from those in Lower so that both ways meet the same levels: 9, 10, 15 going up
// and 15, 10, 9 going down. With one limit for both, 10 would go up to 11. The result stops at
// HighestMinLevel.
int32_t Higher(int32_t level) { return std::min(NClub::HighestMinLevel, level + (level > 9 ? 5 : 1)); }

void Rules(Ui& ui, const EditPtr& edit) {
    // Indexed by joinMode, so the order must follow that of App::JoinNames.
    constexpr const char* meanings[] = {
        "Любой игрок вступает сразу, без одобрения.",
        "Игроки подают заявку с коротким сообщением. Принимают и отклоняют президент и вице-президенты.",
        "Новые игроки не могут вступить и подать заявку. Отправленные заявки будут удалены."};
    auto& wish = edit->wish;
    App::Sec(ui, "Вступление");
    ui.Segments({App::JoinNames.begin(), App::JoinNames.end()}, wish.joinMode,
                [edit, refresh = ui.Refresh](int picked) {
                    edit->wish.joinMode = picked;
                    refresh();
                });
    ui.Sub(meanings[wish.joinMode], 12);

    Ui row = ui.In(ui.Row(36, 8));
    U::LE(row.W("Минимальный уровень", 14, U::Wt::Medium), {.w = 0, .flexW = 1});
    // The level a tap will set is worked out during the build, and the refresh after each tap
    // makes both buttons anew with the next values. At the ends the tap sets the same level again.
    auto step = [&](const char* sign, int32_t level) {
        row.SmallButton(sign,
                        [edit, level, refresh = ui.Refresh] {
                            edit->wish.minLevel = level;
                            refresh();
                        },
                        Btn::Glass, {.w = 40});
    };
    step("−", Lower(wish.minLevel));
    row.Fixed(wish.minLevel > 0 ? std::to_string(wish.minLevel) : "любой", 15, White, 60, Align::MiddleCenter,
              FontStyle::Bold);
    step("+", Higher(wish.minLevel));
}

void Colors(Ui& ui, const EditPtr& edit) {
    App::Sec(ui, "Цвет клуба");
    auto flow = ui.Flow(10);
    for (const auto color : App::ClubColors) {
        auto swatch = U::Img(flow, U::Hex(color), 19, "Color");
        U::LE(swatch, {.h = 38, .w = 38, .flexW = 0});
        // Only the wish is put into capitals, so the palette itself must be written in capitals
        // for the tick to appear. A colour outside the palette leaves all swatches without one.
        if (Strings::Upper(edit->wish.color) == color) {
            U::Place(U::Sprite(swatch, Icons::Get(Ic::Check), White), 0.5f, 0.5f, 0, 0, 18, 18);
            Ui::Border(swatch, 19, 0.9f);
        }
        // Changes only the wish; the refresh then moves the tick and repaints the preview in
        // Picture.
        U::Clickable(swatch, [edit, color, refresh = ui.Refresh] {
            edit->wish.color = color;
            refresh();
        });
    }
    ui.Sub("Цвет — у тега, шапки клуба и полосы опыта.", 11);
}

void Save(const EditPtr& edit, const Action& close) {
    // Trims a copy, so the fields keep what was typed if the sheet stays open after a refusal.
    NClubReq wish = edit->wish;
    wish.name = Trim(wish.name);
    wish.tag = Trim(wish.tag);
    wish.desc = Trim(wish.desc);
    OwnClub::asking.Ask("/api/club/edit", wish, [close](auto& reply) {
        // The game gets the changed club straight from the reply, if it holds one, without waiting
        // for the list that is loaded next.
        if (reply->club) NetGame::SetClub(reply->club.get());
        App::LoadClubs();
        close();
        Sfx::Win();
        Phone::I->Toast("Клуб обновлён");
    });
}

}  // namespace

void ClubsApp::EditSheet(const NClub& club) {
    // Begin runs once, when the closure is made, while the body runs again on each refresh. That
    // is why typed text and picked colours outlast the redraws, and why a reload of the clubs does
    // not overwrite them.
    Phone::I->Sheet(
        "Настройки клуба",
        [edit = Begin(club)](Ui& ui) {
            Picture(ui, edit);
            Names(ui, edit);
            Sec(ui, "Описание");
            ui.Input("Чем живёт клуб", edit->wish.desc, [edit](auto& text) { edit->wish.desc = text; },
                     {.limit = NClub::LongestDesc, .icon = Ic::Text});
            Rules(ui, edit);
            Colors(ui, edit);
            ui.Button(OwnClub::asking.Does("/edit") ? "Сохраняем…" : "Сохранить",
                      [edit, close = ui.Close] { Save(edit, close); },
                      {.icon = Ic::Check, .enabled = !OwnClub::asking});
        },
        &th);
}

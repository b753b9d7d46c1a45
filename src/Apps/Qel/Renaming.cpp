// Renaming what players have named, and deleting their pictures.
#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Naming.h"
#include "Engine/InputField.h"
#include "Engine/Strings.h"
#include "Game/Company/Firms.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireClubs.h"
#include "Net/Wire/WirePlayerCard.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

namespace Firms = Game::Firms;
namespace Shares = Game::Shares;

// Each sheet here builds one Form shared by its fields and buttons: the fields write into the
// form's request as the player types, and Send posts that request to the route of the button
// pressed. The words table supplies wording, length limits and picture route by kind, so both
// sheets can serve several kinds of thing with the same code. NamedPicture draws letters at once
// and lays the real picture over them when it arrives. After a reply, Send closes the sheet and
// passes on the list it came from, so that the list can take up the change.
struct Words {
    struct Field {
        const char* name;  // none: it has no such thing
        int32_t shortest, longest;
    };
    const char *kind, *rename;
    Field name, tag;
    const char *before, *after;  // around its name above the question whether the picture goes
    const char* route;           // of its picture
};
// The order matters in one place: WordsFor falls back to index 3, the brand row, so a row put in
// before it would change what an unknown kind gets. Brand and photo leave both fields empty
// because only their picture is dealt with here, and photo has no route, which sends NamedPicture
// down its other branch.
constexpr Words words[] = {
    {"club",
     "Переименовать клуб",
     {"Название клуба", NClub::ShortestName, NClub::LongestName},
     {"Тег клуба", NClub::ShortestTag, NClub::LongestTag},
     "Аватарка клуба ",
     "",
     "/api/clublogo/"},
    {"stock",
     "Переименовать компанию",
     {"Название компании", Shares::ShortestName, Shares::LongestName},
     {"Тикер", Shares::ShortestTicker, Shares::LongestTicker},
     "Логотип компании «",
     "»",
     "/api/stocklogo/"},
    {"work",
     "Переименовать бизнес",
     {"Название бизнеса", Firms::ShortestName, Firms::LongestName},
     {},
     "Логотип бизнеса «",
     "»",
     "/api/worklogo/"},
    {"brand", "", {}, {}, "Логотип дилерского центра «", "»", "/api/brandlogo/"},
    {"photo", "", {}, {}, "Фото профиля игрока ", "", nullptr},
};
// The unit has to agree with the longest length, the number it stands next to, which is why the
// caller picks its plural by that one.
std::string Hint(const Words::Field& field, const std::string& unit) {
    return Strings::Format("{0} ({1}–{2} {3})",
                           {field.name, std::to_string(field.shortest), std::to_string(field.longest), unit});
}
const Words& WordsFor(const NNamed& it) {
    for (auto& row : words)
        if (it.kind == row.kind) return row;
    return words[3];
}

struct Form {
    NNamed thing;
    OpenSheet list;  // which it came from
    NNamedReq request;
    OpenSheet sheet = {};
};
using FormPtr = std::shared_ptr<Form>;

// The lambda holds the form, so it outlives the sheet should that be closed before the reply.
// Closing and refreshing wait for the reply and do not happen at the press.
void Send(const FormPtr& form, const char* route) {
    IosKeyboard::Close();
    Do<NNoteRes>(route, form->request, [form](auto& reply) {
        Sfx::Win();
        Phone::I->Toast(Literal(reply->note));
        form->sheet.Close();
        NamesChanged(form->list);
    });
}

void Reason(Ui& ui, const FormPtr& form) {
    ui.Input("Причина (её увидит владелец)", form->request.reason,
             [form](auto& text) { form->request.reason = text; },
             {.limit = NStaffPlayerReq::LongestReason, .icon = Ic::Text});
}

// The toggle deletes nothing by itself: it sets a flag that travels with the rename request.
// Shares are left out even when they have a description.
void Description(Ui& ui, const FormPtr& form) {
    if (form->thing.desc.empty() || form->thing.kind == "stock") return;
    ui.Sub("Описание: «" + Literal(form->thing.desc) + "»");
    ui.ToggleRow(Ic::Trash, Signal::Red, "Удалить описание", "Если в нём оскорбления или реклама",
                 form->request.clearDesc, [form](bool on) { form->request.clearDesc = on; });
}

// The box may be gone by the time a picture has loaded, hence the check. An earlier child called
// "Picture" is destroyed first, so a second call replaces the picture and does not stack another
// on top.
void Show(const ObjectRef& box, const TexturePtr& picture) {
    if (!box) return;
    if (auto old = box->Find("Picture")) old->Destroy();
    U::Stretch(U::New("Picture", box))->Add<TextureImage>()->SetTexture(picture);
}

}  // namespace

// A club tagged ABC gives "[ABC] Name", a stock "ABC · Name", and the other kinds the bare name.
std::string Tagged(const NNamed& it) {
    const auto name = Literal(it.name), tag = Literal(it.tag);
    return it.kind == "club" ? "[" + tag + "] " + name : it.kind == "stock" ? tag + " · " + name : name;
}

// Clubs and stocks show their tag, other kinds the first letter of the name in upper case, or "?"
// if the name is empty. These letters are what remains when there is no picture or it does not
// load.
void NamedPicture(Ui& ui, const NNamed& it, float size) {
    const bool tagged = it.kind == "club" || it.kind == "stock";
    const auto first = it.name.empty() ? "?" : Strings::Upper(Strings::Part(it.name, 0, 1));
    const auto label = tagged ? it.tag : first;
    auto box = U::Img(ui.Root, U::A(th.accent, 0.14f), 0.22f * size, "Pic");
    U::LE(box, {.h = size, .w = size, .flexW = 0});
    box->object().Add<Mask>();
    // Tags longer than three characters get smaller type to fit the square. At size 160 three
    // letters are set at 0.32 * 160 = 51.2, so 51, and four at 38.
    const float share = Strings::Length(label) <= 3 ? 0.32f : 0.24f;
    U::Stretch(U::TxtW(box, Literal(label), static_cast<int>(std::nearbyint(share * size)), th.accent,
                       Align::MiddleCenter, U::Wt::Bold));
    if (!it.logo || it.logoVer < 1) return;
    // The callback keeps an ObjectRef and not the box itself, because the sheet may be rebuilt or
    // closed while the picture is on its way; Show then finds the reference empty and stops.
    const auto show = [place = ObjectRef(&box->object())](TexturePtr picture) { Show(place, picture); };
    const auto version = std::to_string(it.logoVer);
    // The version is part of both the key and the address, so a changed picture is asked for anew
    // and not taken from the old entry. Club 12 at version 3 has the key "club:12:3" and the
    // address "/api/clublogo/12?v=3". Without a route the id must be a player's number; if it does
    // not parse, the letters stay.
    if (const auto* route = WordsFor(it).route)
        AvatarPhotos::GetUrl(it.kind + ":" + it.id + ":" + version, route + it.id + "?v=" + version, show);
    else if (const auto player = Strings::ToInt(it.id))
        AvatarPhotos::Get(*player, it.logoVer, show);
}

void RenameSheet(const NNamed& thing, const OpenSheet& list) {
    // The request starts with the present name and tag, so a field left untouched sends back what
    // it already was. The thing is copied into the form because the sheet lives on after the
    // caller's reference.
    auto form = std::make_shared<Form>(
        Form{thing, list, {.kind = thing.kind, .id = thing.id, .name = thing.name, .tag = thing.tag}});
    form->sheet.view = Phone::I->Sheet(
        WordsFor(thing).rename,
        [form](Ui& ui) {
            const auto& w = WordsFor(form->thing);
            ui.Sub("Сейчас: " + Tagged(form->thing) + " · владелец " + Literal(form->thing.ownerNick));
            ui.Input(Hint(w.name, Fmt::Plural(w.name.longest, "символ", "символа", "символов")),
                     form->request.name, [form](auto& text) { form->request.name = text; },
                     {.limit = w.name.longest, .icon = Ic::Edit});
            // A kind without a tag, such as a business, gets no second field, and its request
            // keeps the tag it started with.
            if (w.tag.name)
                ui.Input(Hint(w.tag, "букв или цифр"), form->request.tag,
                         [form](auto& text) { form->request.tag = text; },
                         {.limit = w.tag.longest,
                          .content = static_cast<int>(InputField::Content::LettersAndDigits),
                          .icon = Ic::Tag});
            Description(ui, form);
            Reason(ui, form);
            ui.Button("Сохранить", [form] { Send(form, "/api/qel/admin/rename"); }, {.icon = Ic::Check});
        },
        &th);
}

void DeletePictureSheet(const NNamed& thing, const OpenSheet& list) {
    // Only kind and id are filled in, as the picture is found by them; the reason is added by its
    // field.
    auto form = std::make_shared<Form>(Form{thing, list, {.kind = thing.kind, .id = thing.id}});
    const bool photo = thing.kind == "photo";
    form->sheet.view = Phone::I->Sheet(
        photo ? "Удалить фото профиля" : "Удалить картинку",
        [form, photo](Ui& ui) {
            const auto& it = form->thing;
            const auto& w = WordsFor(it);
            Ui place = ui.In(ui.Row(168, 0, Align::MiddleCenter));
            NamedPicture(place, it, 160);
            // A club reads "Аватарка клуба [ABC] Name", while a company is put in quotes by the
            // table's before and after: "Логотип компании «Name»".
            ui.W(w.before + (it.kind == "club" ? Tagged(it) : Literal(it.name)) + w.after, 15,
                 U::Wt::SemiBold, {}, Align::MiddleCenter);
            ui.Sub(
                photo
                    ? "Фото исчезнет у всех, а поставить это же фото снова игрок не сможет. Владелец получит "
                      "уведомление с причиной."
                    : "Картинка исчезнет у всех. Владелец получит уведомление с причиной.");
            Reason(ui, form);
            ui.Button("Удалить", [form] { Send(form, "/api/qel/admin/delphoto"); }, Btn::Danger,
                      {.icon = Ic::Trash});
        },
        &th);
}

}  // namespace QelUi

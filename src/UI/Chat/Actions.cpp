// What a tap on a message offers: reactions, and a list of actions that fits it.
#include <algorithm>

#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/Attachments.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Chat/Gifts.h"
#include "UI/Chat/Selection.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Ease.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace TgChat {
namespace {

using Message = std::shared_ptr<NMsg>;
using Items = std::vector<IosSheet::Item>;

constexpr const char* Reacts[] = {"👍", "❤️", "😂", "🔥", "😮", "😢", "👎", "💯"};

// Which actions -------------------------------------------------------------------------------------------

bool PlainText(const NMsg& m) { return m.vo < 1 && m.pi < 1 && !m.pg && m.cl < 1 && !PictureIn(m.text); }

void DeleteMsg(const Message& m) {
    Net::Post<NRes>("/api/chat/delete", NMsgEditReq{.id = m->id}, [m](auto reply) {
        // The message leaves the chat only after the server has agreed; on an error it stays and
        // the player reads why. The shared pointer keeps it alive until the reply.
        if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
        Forget(m->channel, {m->id});
    });
}

void AskToDelete(const Message& m, const std::string& title, const std::string& text) {
    Phone::I->Alert(title, text,
                    {{"Отмена", {}, Btn::Ghost}, {"Удалить", [m] { DeleteMsg(m); }, Btn::Danger}});
}

void Copy(const NMsg& m) {
    Device::SetClipboard(m.text);
    Phone::I->Toast("Скопировано");
}

void AddCommon(Items& items, const Message& m) {
    // The items hold the message by shared pointer, because they run long after this method has
    // returned.
    auto add = [&](const char* label, Action action) { items.push_back({label, std::move(action)}); };
    if (m->from > 0 && win.input) add("Ответить", [m] { StartReply(m); });
    // The label shows the state at the moment the menu opens and doesn't change while it is up.
    if (m->vo > 0) add(VoiceAudio::IsPlaying(m->vo) ? "Остановить" : "Прослушать", [m] { PlayVoice(m->vo); });
    if (m->pi > 0 && !m->pg) add("Открыть фото", [m] { ChatPhotos::View(m); });
    if (m->cl > 0 && Other(win.channel)) add("Перезвонить", CallBack);
    if (PlainText(*m)) add("Копировать текст", [m] { Copy(*m); });
    // Offered just for messages whose id passes Real, as picking goes by the id.
    if (Real(m->id)) add("Выбрать", [m] { StartPick(m->id); });
}

void AddOwn(Items& items, const Message& m) {
    // The age is measured when the menu is built.
    if (PlainText(*m) && m->gf < 1 && NetUi::Now() - m->time < EditableFor)  // a gift stays as it was
        items.push_back({"Изменить", [m] { StartEdit(m); }});
    auto remove = [m] { AskToDelete(m, "Удалить сообщение?", "Оно исчезнет у всех участников чата."); };
    items.push_back({"Удалить у всех", remove, true});
}

void AddOthers(Items& items, const Message& m) {
    const int64_t from = m->from;
    const std::string nick = m->nick;
    auto add = [&](const std::string& label, Action action, bool destructive = false) {
        items.push_back({label, std::move(action), destructive});
    };
    // Hides the message on this side, without a request here, and lays the chat out again to close
    // the gap.
    auto hide = [m] {
        Hide(m->id);
        Reflow();
    };
    // In a deserted chat this is the one action for another's message; the rest is left out by the
    // early return.
    if (Deserted(win.channel)) return add("Удалить у меня", hide);
    add("Профиль " + nick, [=] { NetUi::PlayerSheet(from); });
    // The channel is copied into the action. win is shared by the whole chat, and [=] would read
    // it at the tap, not now.
    if (win.channel.starts_with("grp:") || win.channel.starts_with("dm:"))
        add("🎁 Подарить " + nick, [=, channel = win.channel] { TgGroups::Gift(channel, from, nick); });
    if (!IsDm(win.channel)) add("Написать лично", [=] { Open(Net::DmChannel(from), nick, m->photo); });
    if (!Net::IsContact(from))
        add("Добавить в контакты", [=] { Net::SocialAction("add", from, nick + " в контактах"); });
    TgMute::AddItems(items, from, nick);
    add("Удалить у меня", hide);
    // Staff get a deletion for everyone, with a question that names the sender and warns of the
    // journal.
    if (Net::IsStaffRole()) {
        auto remove = [=] {
            AskToDelete(m, "Удалить сообщение " + Strings::Literal(nick) + "?",
                        "Действие попадёт в журнал персонала.");
        };
        add("Удалить у всех (модерация)", remove, true);
    }
    add("Пожаловаться", [=] { IosSheet::Report(from, nick, m->channel, m->id); }, true);
    add("Заблокировать " + nick, [=] { IosSheet::Block(from, nick, [] { Reflow(); }); }, true);
}

// The menu -------------------------------------------------------------------------------------------------

// It lies over the chat, which is dimmed. Whatever is tapped closes it first.
class Menu {
  public:
    // Builds the menu unseen, with a clear dim and an empty panel that the caller fills. The
    // height must be known by now, so the items are counted before.
    Menu(float height) {
        root_ = U::Stretch(U::New("Ctx", win.root));
        dim_ = U::Img(root_, U::A(Black, 0), 0, "Dim");
        U::Stretch(dim_);
        panel = U::Place(U::New("Panel", root_), 0.5f, 0.5f, 0, 20, 300, height);
        group_ = panel->Add<Group>();
    }
    void Show() const {
        U::Clickable(dim_, Closing(), false);
        BackKey::On(root_, Closing());
        // The copy is needed: the Menu is a local variable of MessageMenu and is gone when the
        // tween runs. A copy refers to the same objects. The alpha rises 1.6 times as fast as the
        // rest and is full after 0.125 of the 0.2 seconds.
        Phone::I->Tween(0.2f, [menu = *this](float t) {
            menu.Look(0.5f * t, 1.6f * t, 0.88f + 0.12f * Ease::OutBack(t, 1.4f));
        });
    }
    // Wraps an action so that it closes the menu first. Rows, reactions, the dim and the back key
    // go through it.
    Action Closing(Action then = {}) const {
        return [menu = *this, then] {
            // The root's name marks a menu that is closing. It lives in the object, so it counts
            // for every copy of the Menu, and a second tap during the fade does nothing.
            if (!menu.root_ || menu.root_->Name() == Gone) return;
            menu.root_->SetName(Gone);
            BackKey::Off(menu.root_);
            // Touches pass through to the chat while the menu is still fading.
            menu.root_->GetOrAdd<Group>()->SetBlocksTouches(false);
            Phone::I->Tween(
                0.14f, [menu](float t) { menu.Look(0.5f * (1 - t), 1 - t, 1 - 0.06f * t); },
                [menu] {
                    if (menu.root_) menu.root_->Destroy();
                });
            // Runs at once, not after the fade, so the tap feels immediate.
            if (then) then();
        };
    }
    ObjectRef panel;

  private:
    static constexpr auto Gone = "CtxGone";
    void Look(float dim, float alpha, float scale) const {
        // The chat may close in the middle of a tween and take the menu with it.
        if (!root_) return;
        dim_->SetColor(U::A(Black, dim));
        group_->SetAlpha(Clamp01(alpha));
        panel->rect.SetScale(scale);
    }
    ObjectRef root_;
    Ref<Image> dim_;
    Ref<Group> group_;
};

bool Gave(const NMsg& m, const std::string& emoji) {
    // Without a known player no reaction counts as one's own.
    return Net::Me && std::ranges::any_of(m.reactions, [&](auto& given) {
               return given.e == emoji && std::ranges::find(given.who, Net::Me->id) != given.who.end();
           });
}

void PopIn(ObjectRef emoji, int index) {
    // The tween's t covers the delay and the pop together, so whole * t is the time in seconds.
    // The eighth emoji waits 0.21 s and is done at 0.49 s.
    const float delay = 0.03f * static_cast<float>(index), whole = delay + 0.28f;
    Phone::I->Tween(whole, [=](float t) {
        if (emoji)
            emoji->rect.SetScale(std::max(0.0f, Ease::OutBack(Clamp01((whole * t - delay) / 0.28f), 1.8f)));
    });
}

void ReactionStrip(const Menu& menu, const Message& m) {
    constexpr int count = std::size(Reacts);
    // 284 / 8 = 35.5 for each chip, which is 33.5 wide. The first begins at 9 and the last ends at
    // 9 + 7 * 35.5 + 33.5 = 291, so 9 of the 300 stay free on both sides.
    constexpr float step = 284.0f / count;
    auto strip = U::Img(menu.panel, U::Hex("#1F2C3A"), 26, "Reacts");
    U::Place(strip, 0.5f, 1, 0, 0, 300, 52);
    Ui::Border(strip, 26, 0.08f);
    for (int i = 0; i < count; i++) {
        const std::string emoji = Reacts[i];
        // A reaction that the player has already given is tinted.
        auto chip = U::Img(strip, Gave(*m, emoji) ? U::A(Blue, 0.35f) : Clear, 18, "R");
        U::Place(chip, 0, 0.5f, step * static_cast<float>(i) + 9, 0, step - 2, 40);
        auto picture = U::TxtW(chip, emoji, 22, White, Align::MiddleCenter, U::Wt::Regular, "E");
        picture->SetWrap(false);
        PopIn(U::Stretch(picture), i);
        U::Clickable(chip, menu.Closing([=] { React(m, emoji); }));
    }
}

void ActionList(const Menu& menu, const Items& items, float top, float rowH) {
    auto list = U::Img(menu.panel, U::Hex("#1F2C3A"), 14, "Actions");
    U::Place(list, 0.5f, 1, 0, -top, 240, rowH * static_cast<float>(items.size()));
    Ui::Border(list, 14, 0.08f);
    float y = 0;
    for (auto& item : items) {
        auto row = U::TopStrip(U::Img(list, Clear, 0, "Item"), y, rowH);
        // Labels can contain a player's nick, so they are shown literally.
        auto label = Ellipsis::Line(row, Strings::Literal(item.label), 15,
                                    item.destructive ? U::Hex("#FF5A5F") : Text, U::Wt::Regular);
        U::Stretch(label, 16, 0, 12, 0);
        // The line lies on the upper edge of a row, and the first row has none.
        if (y > 0) U::TopStrip(U::Img(row, U::A(White, 0.07f), 0, "Sep"), 0, 1, 14, 14);
        U::Clickable(row, menu.Closing(item.action), false);
        y += rowH;
    }
}

}  // namespace

void MessageMenu(const Message& m, bool mine) {
    // While messages are being picked, a tap picks or drops this one and opens no menu.
    if (win.picking) return TogglePick(m->id);
    Items items;
    AddCommon(items, m);
    if (mine) AddOwn(items, m);
    if (!mine && m->from > 0) AddOthers(items, m);
    // A message that allows nothing gets no menu, and without a window there is nothing to put one
    // on.
    if (items.empty() || !win.root) return;
    if (IosKeyboard::IsOpen()) IosKeyboard::Close();  // it would cover the menu

    // 62 is the strip's 52 and a gap of 10. With four actions the panel is 4 * 46 + 62 = 246 high;
    // without a sender there are no reactions and the list moves to the top.
    constexpr float rowH = 46, reactionsH = 62;
    const float top = m->from > 0 ? reactionsH : 0;
    Menu menu(rowH * static_cast<float>(items.size()) + top);
    if (top > 0) ReactionStrip(menu, m);
    ActionList(menu, items, top, rowH);
    menu.Show();
}

}  // namespace TgChat

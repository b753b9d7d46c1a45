// What a player wrote in chats. Each look is written down by the server.
#include <algorithm>

#include "Apps/Qel/PlayerCard.h"
#include "Engine/Http.h"
#include "Engine/Layout.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace QelUi {
namespace {

// Shows staff what a player wrote: first a list of his chats, then the messages of the chosen one.
// Both sheets go through Open, which puts up a loading sheet, asks the server once and redraws
// when the answer comes. ChatLog passes each message to Line, which adds photos and voice buttons
// for viewers of rank 3 and up. The state of a sheet is one Review, shared by its drawing function
// and the network callback.
struct Review {
    int64_t player;
    // Empty until the answer arrives, which is what the loading state is told by.
    Net::Reply<NStaffChatsRes> reply = {};
    // Weak because the sheet's drawing function already holds the Review; an owning pointer back
    // would tie the two together and keep both alive.
    std::weak_ptr<SheetView> sheet = {};
};

// A sheet that asks once and shows the answer
void Open(const std::string& title, int64_t player, const std::string& channel,
          std::function<void(Ui&, const Review&)> show) {
    auto review = std::make_shared<Review>(Review{player});
    review->sheet = Phone::I->Sheet(
        title,
        [=](Ui& ui) {
            // The order matters: the reply may be read only once it exists, and show is called
            // only with a successful one, so the show functions need no checks of their own.
            if (!review->reply) return NetUi::Loading(ui, "Загрузка…");
            if (!review->reply->ok)
                return ui.Empty(Ic::Lock, "Нет доступа", Strings::Literal(review->reply->error));
            show(ui, *review);
        },
        &th);
    // Asked only after the sheet has been stored, so that the answer has something to rebuild.
    Net::Get<NStaffChatsRes>(
        "/api/qel/admin/chats?player=" + std::to_string(player) + "&channel=" + Http::Escape(channel),
        [review, same = Game::SameRecord()](auto reply) {
            // The mark is taken when the request is made and tested when the answer comes; if it
            // no longer holds, the late answer is dropped.
            if (!same) return;
            review->reply = reply;
            // If the sheet is already gone, the lock gives null and there is nothing to redraw.
            if (auto sheet = review->sheet.lock()) sheet->Rebuild();
        });
}

std::string Colored(const std::string& text, const char* hex) {
    return std::string("<color=") + hex + ">" + text + "</color>";
}

// As wide as the sheet, and no higher than it shows at once
void Picture(Ui& block, const NMsg& m) {
    constexpr float width = 370, highest = 420;
    // Sizes of zero or less are raised to 1, so there is no division by zero. A 1200 by 800 photo
    // gives 1.5 and a height of about 247; a 600 by 1200 one gives 0.5, and its 740 is cut to 420.
    const float aspect = static_cast<float>(std::max(1, m.pw)) / static_cast<float>(std::max(1, m.ph));
    auto frame = U::New("Photo", block.Root);
    U::LE(frame, std::min(highest, width / aspect));
    auto note = U::TxtW(frame, "Загружаем фото…", 12, Muted, Align::MiddleCenter, U::Wt::Medium);
    U::Stretch(note);
    auto picture = U::Stretch(U::New("Pic", frame))->Add<TextureImage>();
    // Kept transparent until a texture is set, so that the loading note can be seen and no blank
    // rectangle covers it.
    picture->SetColor(Clear);
    picture->object().Add<AspectFitter>()->SetAspect(aspect);
    ChatPhotos::Hold(frame, m.pi);
    ChatPhotos::Thumb(m.pi, [picture, note](const TexturePtr& texture) {
        // The texture may come after the sheet has been closed, so the picture is checked before
        // anything is touched.
        if (!picture) return;
        note->SetText(texture ? "" : "Фото не загрузилось");
        if (!texture) return;
        picture->SetTexture(texture);
        picture->SetColor(White);
    });
}

void Line(Ui& block, const NMsg& m, int64_t player) {
    // Player text and nicks go through Esc because the row is put together with markup tags of its
    // own.
    const auto text =
        m.vo >= 1 ? "[голосовое · " + std::to_string(m.vd) + " с]" : Esc(m.text.empty() ? m.ct : m.text);
    // The reviewed player's nick is red and everyone else's blue, so his lines stand out in a
    // shared log.
    const auto author = Colored(Esc(m.nick), m.from == player ? "#FF8A80" : "#80D8FF");
    block.W(Colored(Msk(m.time), "#7F91A4") + "  " + (m.nick.empty() ? "" : "<b>" + author + "</b>: ") + text,
            13, U::Wt::Regular, White);
    // Below rank 3 the viewer gets the text row alone, with no photo and no voice button.
    if (Rank() < 3) return;
    if (m.pi >= 1 && !m.pg) return Picture(block, m);
    if (m.vo < 1) return;
    auto button = U::Img(block.Root, U::Hex("#2B5278"), 10, "Voice");
    U::LE(button, 30);
    U::Stretch(U::TxtW(button, "Прослушать голосовое", 12, White, Align::MiddleCenter, U::Wt::SemiBold));
    // The handler copies the value it needs, since the message may be gone by the time of the tap.
    U::Clickable(button, [voice = m.vo] {
        VoiceAudio::Play(voice, [] { Phone::I->Toast("Голосовое не найдено на сервере", true); });
    });
}

// Uses Open again with a channel, so each opened log is a request of its own and not taken from
// the list's answer.
void ChatLog(int64_t player, const NStaffChat& chat) {
    Open(Strings::Literal(chat.name), player, chat.channel, [](Ui& ui, const Review& review) {
        auto paper = U::Img(ui.Root, Paper::Talk, 16, "Log");
        U::VL(paper, 6, 12, 12, 12, 12);
        Ui block = ui.In(paper);
        if (review.reply->messages.empty()) block.Sub("Сообщений нет.", 12);
        for (auto& message : review.reply->messages) Line(block, message, review.player);
    });
}

}  // namespace

// The tap handler copies the chat and the player id, so the second sheet does not depend on the
// first one's reply staying alive. Channels starting with "dm:" get the person icon.
void ChatsSheet(int64_t player, const std::string& nick) {
    Open("Переписки · " + Strings::Literal(nick), player, "", [](Ui& ui, const Review& review) {
        const auto& chats = review.reply->chats;
        if (chats.empty()) return ui.Empty(Ic::Comment, "Сообщений нет", "Игрок ничего не писал в чатах.");
        ui.Sub("Просмотр каждой переписки записывается в журнал персонала.", 11);
        auto list = ui.List();
        for (auto& chat : chats)
            list.Item(chat.channel.starts_with("dm:") ? Ic::User : Ic::Comment, ui.T.accent,
                      Strings::Literal(chat.name),
                      "сообщений от игрока: " + std::to_string(chat.count) + " · " + Msk(chat.last, true), "",
                      [chat, player = review.player] { ChatLog(player, chat); });
    });
}

}  // namespace QelUi

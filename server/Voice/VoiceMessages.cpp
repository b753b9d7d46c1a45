// Voice messages: recorded on a phone, kept as long as their message is, heard by whoever may read it.
#include "Core/Voice/VoiceCodec.h"
#include "Engine/Strings.h"
#include "server/Chat/Chat.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

constexpr size_t LargestMessage = 500'000;  // bytes; a phone's minute has 300,000

// Its length in frames: all of it must be packets that phones can play.
size_t FramesOf(const std::string& bytes) {
    const auto packets = VoiceCodec::Packets(bytes);
    size_t length = VoiceCodec::Magic.size();
    for (auto packet : packets) {
        if (packet.size() > VoiceCodec::MaxPacket) throw Refuse("Голосовое не разобрано");
        length += 2 + packet.size();
    }
    if (packets.empty() || length != bytes.size() || !bytes.starts_with(VoiceCodec::Magic))
        throw Refuse("Голосовое не разобрано");
    return packets.size();
}

void NeedWave(const std::string& wave) {
    if (wave.size() != VoiceCodec::WaveLetters ||
        wave.find_first_not_of("abcdefghijklmnop") != std::string::npos)
        throw Refuse("Голосовое не разобрано");
}

void Send(Call& call, const std::string& bytes, NChatRes& reply) {
    NMsg message;
    message.from = call.me;
    message.channel = call.Query("channel");
    message.lid = call.http.Header("x-op");  // by which the phone knows it though the answer is lost
    message.vw = call.Query("wave");
    message.text = "🎤 Голосовое сообщение";  // for lists of chats and notes
    Chat::NeedWrite(call, message.channel);
    call.Limit("chat", 8, 8);
    NeedWave(message.vw);
    const auto frames = FramesOf(bytes);
    message.vd =
        static_cast<int32_t>((frames + VoiceCodec::FramesPerSecond / 2) / VoiceCodec::FramesPerSecond);
    Chat::Quote(call, message, call.QueryNumber("reply"));
    Chat::LimitUploads(call, bytes);
    call.db.Run("INSERT INTO voices(data) VALUES(?)", bytes);
    message.vo = call.db.LastId();
    reply.messages.push_back(Chat::Say(call, message));
    call.db.Run("UPDATE voices SET message = ? WHERE id = ?", reply.messages[0].id, message.vo);
}

std::string Hear(Call& call) {
    const int64_t id = Engine::Strings::ToInt(call.arg).value_or(0);
    auto row = call.db.Find(
        "SELECT channel, data FROM voices JOIN messages ON messages.id = message WHERE voices.id = ?", id);
    if (!row || Chat::Hidden(call, row.Text(0))) throw NotFound("Голосового нет");
    if (!Staff::HasReviewed(call, row.Text(0)) && !Chat::MayRead(call, row.Text(0)))
        throw Forbidden("Это голосовое вам недоступно");
    return row.Text(1);
}

}  // namespace

void AddVoiceMessageRoutes(Routes& routes) {
    routes.PostBytes<NChatRes>("/api/chat/voice", Send, LargestMessage);
    routes.GetBytes("/api/voice/{}", Hear, Routes::Access::Session);
}

}  // namespace Server

/*
 * Gathers the log and facts about the phone and the connection into one report and brings it to
 * the server. Send writes the report to the settings first and Flush posts it from there, so a
 * failed try loses nothing and Tick can repeat it. The settings have one slot: a newer report
 * replaces an undelivered one. `sending` lets one request run at a time, and the log has a lock of
 * its own.
 */
#include "Net/Link/ProblemReport.h"

#include <deque>
#include <mutex>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ConnDiag.h"
#include "Net/Link/Link.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "Net/Wire/WireSupport.h"

using namespace Engine;

namespace ProblemReport {
namespace {

constexpr std::string_view PendingKey = "vendaro_report_pending";
constexpr size_t MostLines = 250;
constexpr int32_t MostStack = 600;
constexpr size_t LongestLog = 150'000;  // bytes; the server takes no report that is much larger
constexpr float TryEvery = 30;

std::mutex lk;  // guards the log
std::deque<std::string> log;

float nextTry = 0;

// The marks follow the order of Log::Level, which is their index. The text is put together before
// the lock is taken, so the lock is held briefly. An entry with a stack covers several lines, so
// MostLines counts entries.
void OnLog(Log::Level level, const std::string& message, const std::string& stack) {
    static constexpr const char* marks[] = {"", "[Warning] ", "[Error] ", "[Exception] "};
    auto line = Clock::Format(Clock::Utc(), "HH:mm:ss") + " " + marks[static_cast<int>(level)] + message;
    if (level >= Log::Level::Error && !stack.empty()) line += "\n" + Strings::Cut(stack, MostStack);
    std::lock_guard lock(lk);
    log.push_back(std::move(line));
    if (log.size() > MostLines) log.pop_front();
}

std::string Reach() {
    switch (Device::Reachability()) {
        case Device::Reach::None:
            return "нет сети";
        case Device::Reach::Mobile:
            return "мобильная";
        case Device::Reach::Local:
            return "Wi-Fi";
    }
    return "";
}

std::string Zone() {
    const int hours = Clock::ZoneOffsetMinutes() / 60;
    return (hours < 0 ? "" : "+") + std::to_string(hours);
}

// Busy is asked before Me, so a login under way shows as such even if an account is already known.
std::string LinkState() {
    auto state = std::string(Net::Up ? "сервер отвечает" : "нет ответа") + ", вход " +
                 (Net::Busy ? "идёт"
                  : Net::Me ? "выполнен"
                            : "не выполнен") +
                 ", попыток " + std::to_string(Net::LoginTries);
    if (Net::Moved) state += ", открыт на другом телефоне";
    if (Net::UpdateRequired) state += ", нужно обновление";
    return state;
}

// Needs Game::S to be set; Diagnostics asks for that first.
std::string Profile() {
    const auto& s = *Game::S;
    if (!s.registered) return "не зарегистрирован";
    return Strings::Trim(s.lastName + " " + s.firstName) + ", ID " + std::to_string(s.player) + ", уровень " +
           std::to_string(s.level) + ", регион " + std::to_string(s.region);
}

// Two ends of four characters would show an id of eight or fewer whole, so a dash stands for it.
std::string ShortId(const std::string& id) {
    const auto length = Strings::Length(id);
    return length < 9 ? "—" : Strings::Cut(id, 4) + "…" + Strings::Part(id, length - 4);
}

// The newest lines say most.
std::string Tail(const std::string& lines) {
    if (lines.size() <= LongestLog) return lines;
    // The cut falls on a line break, so neither a line nor a UTF-8 character is split. With
    // 150,010 bytes the search starts at byte 10; a break at 42 leaves 149,968 bytes. Without a
    // break, min turns npos into the size and the result is empty.
    return lines.substr(std::min(lines.find('\n', lines.size() - LongestLog), lines.size()));
}

// `done` is told; without it a delivered report is news for the player.
void Flush(const Outcome& done) {
    auto tell = [done](const std::string& outcome) {
        if (done) done(outcome);
    };
    // A request is already out: the report just written stays stored, and Tick sends it later.
    if (sending) return tell("");
    const auto stored = Prefs::Text(PendingKey);
    auto report = Json::Read<NProblemReq>(stored);
    if (!report) {
        // Text that can't be read would fail at every later try too.
        Prefs::Delete(PendingKey);
        return tell("Не удалось собрать отчёт");
    }
    report->logs = Tail(report->logs);
    // Filled in at each try and not in Send: the stored copy holds no id, and the server in use
    // may have changed since.
    report->deviceId = Net::Trusted(Net::Url()) ? Net::DeviceId() : "";  // others could log in with it
    sending = true;
    Net::Post<NProblemRes>("/api/support/report", *report, [done, tell, stored](auto reply) {
        sending = false;
        // A known refusal is final and removes the report just as a success does. After any other
        // failure it stays stored for Tick.
        if (!reply->ok && !reply->error.starts_with(NProblemRes::Known)) return tell("");
        if (Prefs::Text(PendingKey) == stored) {  // else the player has written another one meanwhile
            Prefs::Delete(PendingKey);
            Prefs::Save();
        }
        tell(reply->ok ? "#" + std::to_string(reply->id) : reply->error);
        if (!done && reply->ok) Screen::Toast("Отчёт о проблеме доставлен в поддержку");
    });
}

}  // namespace

void Hook() { Log::Listen(OnLog); }

// Oldest first, which Tail relies on when it keeps the end.
std::string Logs() {
    std::lock_guard lock(lk);
    return Strings::Join({log.begin(), log.end()}, "\n");
}

std::string Diagnostics() {
    std::vector<std::string> lines = {
        "— Диагностика —",
        "Время: " + Clock::Format(Clock::Utc(), "dd.MM.yyyy HH:mm:ss") + " (UTC" + Zone() + ")",
        "Игра: v" + Net::Version + " · " + Device::Platform() +
            (Device::DevelopmentBuild() ? " (редактор)" : ""),
        "Устройство: " + Device::Model() + " · " + Device::System() + " · ОЗУ " +
            std::to_string(Device::MemoryMb()) + " МБ",
        "Сеть: " + Reach(),
        "Сервер: " + Net::ServerName(),
        "Состояние: " + LinkState(),
    };
    if (!Net::LastError.empty()) lines.push_back("Ошибка: " + Net::LastError);
    if (!Net::LastHttp.empty()) lines.push_back("Ответ: " + Net::LastHttp);
    if (auto& info = Net::VersionInfo)
        lines.push_back("Последняя версия на сервере: " + (info->latest.empty() ? "—" : info->latest));
    lines.push_back(
        "Аккаунт: " + (Net::Me ? "ID " + std::to_string(Net::Me->id) + " · " + Net::Me->nick : "—") +
        " · токен " + (Net::Token().empty() ? "нет" : "есть"));
    if (Game::S) lines.push_back("Профиль в игре: " + Profile());
    lines.push_back("Канал: " + Net::ChannelName(Net::Channel()));
    // Shortened because this text goes out whichever server is in use; the full id depends on the
    // check in Flush.
    lines.push_back("Устройство ID: " + ShortId(Net::DeviceId()));
    lines.push_back(ConnDiag::Report());
    return Strings::Join(lines, "\n");
}

bool Pending() { return Prefs::Has(PendingKey); }

void Send(const std::string& text, Outcome done, const std::string& kind) {
    // Facts and log are taken now, so a later try still describes the moment when the player
    // wrote.
    const NProblemReq report{"", Strings::Trim(text), Diagnostics(), Logs(), kind};
    Prefs::Set(PendingKey, Json::Write(report));
    Prefs::Save();
    Flush(done);
}

void Tick() {
    if (sending || !Pending() || Clock::Real() < nextTry) return;
    // Set before the try, so that a failed one also waits its half minute.
    nextTry = Clock::Real() + TryEvery;
    Flush({});
}

}  // namespace ProblemReport

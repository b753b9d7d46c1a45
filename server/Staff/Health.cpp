// The state of the server, for the owner's phone, and closing the game for maintenance.
#include <malloc.h>
#include <sys/statvfs.h>
#include <sys/sysinfo.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "Engine/Strings.h"
#include "Game/Lasts.h"
#include "Net/Wire/WireCabinet.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

constexpr int64_t MiB = 1 << 20;
constexpr int32_t Fine = 0, Warning = 1, Alarm = 2;

// Divisions cut off the rest, so 10 000 MiB, the first size shown in the larger unit, appears as 9
// and 10 240 MiB as 10.
std::string Size(int64_t bytes) {
    return bytes >= 10'000 * MiB ? std::to_string(bytes / (1024 * MiB)) + " ГБ"
                                 : std::to_string(bytes / MiB) + " МБ";
}

// Of this program, as the system counts it
int64_t MemoryUsed() {
    // The file counts in pages, and its second number is what really lies in memory; the first is
    // read only to get past it. If the file cannot be read, the result is 0.
    int64_t pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}
int64_t MemoryFree() {  // of the machine, what programs may still have
    std::ifstream file("/proc/meminfo");
    std::string name;
    // Reads a name and a number, then skips the unit up to the end of the line. If the wanted line
    // is missing the result is 0, which AddMachine shows as an alarm.
    for (int64_t kilobytes = 0; file >> name >> kilobytes; file.ignore(20, '\n'))
        if (name == "MemAvailable:") return kilobytes * 1024;
    return 0;
}

int32_t Scarce(int64_t free, int64_t all) {
    // Less than a twentieth free is an alarm, less than an eighth a warning: of 100 GB, 4 raise
    // the alarm, 10 a warning and 13 nothing. Multiplying instead of dividing loses no fractions.
    return free * 20 < all ? Alarm : free * 8 < all ? Warning : Fine;
}

void AddGame(Call& call, NHealthRes& reply) {
    const int64_t used = MemoryUsed();
    reply.rows.push_back({"Игровой сервер", "Память", Size(used),
                          used > 4096 * MiB   ? Alarm
                          : used > 2048 * MiB ? Warning
                                              : Fine});
    reply.rows.push_back(
        {"Игровой сервер", "Работает", Fmt::Lasts(call.now - call.server.Started(), Fmt::Span::Session)});
    reply.rows.push_back({"Игровой сервер", "Телефонов на связи", std::to_string(call.server.OnlineCount())});
}

void AddDatabase(Call& call, NHealthRes& reply) {
    const int64_t page = call.db.Find("PRAGMA page_size").Number(0);
    // Empty pages are part of the file, so the free space shown below is contained in the size and
    // does not come on top of it.
    const int64_t pages = call.db.Find("PRAGMA page_count").Number(0),
                  empty = call.db.Find("PRAGMA freelist_count").Number(0);
    const auto file = call.db.Find("SELECT file FROM pragma_database_list WHERE name = 'main'").Text(0);
    std::error_code none;
    // With an error code given, file_size does not throw. Without a "-wal" file the row shows a
    // dash and stays Fine.
    const auto log = std::filesystem::file_size(file + "-wal", none);
    reply.rows.push_back({"База данных", "Размер", Size(page * pages)});
    reply.rows.push_back({"База данных", "Свободно внутри", Size(page * empty)});
    reply.rows.push_back({"База данных", "Журнал записи", none ? "—" : Size(static_cast<int64_t>(log)),
                          !none && log > 1024 * MiB ? Warning : Fine});
    struct statvfs disk = {};
    // Without an answer from the system the row about the disk is left out; the rows already added
    // remain.
    if (statvfs(file.c_str(), &disk)) return;
    // Both block counts are in units of f_frsize. f_bavail leaves out what is reserved for the
    // superuser, so it is what ordinary programs can still fill.
    const auto block = static_cast<int64_t>(disk.f_frsize);
    const int64_t free = static_cast<int64_t>(disk.f_bavail) * block,
                  all = static_cast<int64_t>(disk.f_blocks) * block;
    reply.rows.push_back({"Машина", "Свободно на диске", Size(free) + " из " + Size(all), Scarce(free, all)});
}

void AddMachine(NHealthRes& reply) {
    struct sysinfo machine = {};
    if (sysinfo(&machine)) return;
    const int64_t all = static_cast<int64_t>(machine.totalram) * machine.mem_unit, free = MemoryFree();
    reply.rows.push_back({"Машина", "Свободно памяти", Size(free) + " из " + Size(all), Scarce(free, all)});
    // The system gives the load as a fixed-point number with 65536 for 1. Here it becomes tenths:
    // 98304 gives 15, shown as "1,5".
    const auto load = static_cast<int64_t>(machine.loads[0]) * 10 / (1 << SI_LOAD_SHIFT);
    const int64_t processors = sysconf(_SC_NPROCESSORS_ONLN);
    // The load is in tenths, so the factor 20 means two per processor: with 4 of them the warning
    // begins above 8,0.
    reply.rows.push_back({"Машина", "Нагрузка",
                          std::to_string(load / 10) + "," + std::to_string(load % 10) + " на " +
                              std::to_string(processors) + " яд.",
                          load > processors * 20 ? Warning : Fine});
}

void Health(Call& call, const Member&, NHealthRes& reply) {
    AddGame(call, reply);
    AddDatabase(call, reply);
    AddMachine(reply);
}

// Gives back what is only kept for later use.
void Compact(Call& call, const Member& staff, const NRes&, NHealthRes& reply) {
    // SQLite has to release its memory first; only then can malloc_trim hand it back to the
    // system. Health runs last, so the answer already shows the effect.
    call.db.Find("PRAGMA shrink_memory");
    malloc_trim(0);
    Health(call, staff, reply);
}

// Maintenance ---------------------------------------------------------------------------------------------

void ShowMaintenance(Call& call, const Member&, NMaintRes& reply) {
    const auto row = call.db.Find("SELECT value FROM settings WHERE key = 'maintenance'");
    // That the row exists is what counts: maintenance with an empty text is still on.
    reply.on = bool(row);
    reply.text = row.Text(0);
}

void SetMaintenance(Call& call, const Member& staff, const NMaintReq& request, NMaintRes& reply) {
    request.on ? CloseGame(call, Engine::Strings::Cut(OneLine(request.text), 200)) : OpenGame(call);
    staff.Log(call, {"maintenance", 0, request.on ? "Техработы: " + request.text : "Сервер открыт"});
    // Answers with what the settings hold after the change, not with what was requested.
    ShowMaintenance(call, staff, reply);
}

}  // namespace

void AddHealthRoutes(Desk& desk) {
    desk.Get<NHealthRes>("/api/qel/owner/health", Owner, Health);
    desk.Post<NRes, NHealthRes>("/api/qel/owner/gc", Owner, Compact);
    desk.Get<NMaintRes>("/api/qel/owner/maintenance", "maintenance", ShowMaintenance);
    desk.Post<NMaintReq, NMaintRes>("/api/qel/owner/maintenance", "maintenance", SetMaintenance);
}

}  // namespace Server::Staff

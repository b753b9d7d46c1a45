#include "Apps/Qel/IntelLooks.h"

#include "Game/Fmt.h"

namespace QelUi::IntelLooks {

const Theme theme = Theme::Make("#8B9CFF", "#1A1D2E", "#06070B", "#05060A", "#10121A");

namespace {
struct Status {
    const char *brief, *whole;
    Color color;
};
const Status& Of(const std::string& status) {
    static constexpr Status ban{"блок", "заблокированы", Bad}, review{"ждёт", "ждёт решения", Warn},
        lifted{"снято", "снято администрацией", Ok};
    return status == "ban" ? ban : status == "review" ? review : lifted;
}
}  // namespace

Color StatusColor(const std::string& status) { return Of(status).color; }
const char* StatusShort(const std::string& status) { return Of(status).brief; }
const char* StatusLong(const std::string& status) { return Of(status).whole; }

std::string Accounts(int64_t n) {
    return std::to_string(n) + " " + Fmt::Plural(n, "аккаунт", "аккаунта", "аккаунтов");
}
std::string Played(int64_t minutes) {
    return minutes < 60 ? std::to_string(minutes) + " мин" : std::to_string(minutes / 60) + " ч";
}

}  // namespace QelUi::IntelLooks

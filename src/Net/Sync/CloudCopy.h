// CloudCopy: what the files of CloudSave share, and those who wait for the copy.
#pragma once
#include <optional>

#include "Net/Sync/CloudSave.h"

namespace CloudSave {

// A record as it travels: JSON, gzip, Base64
std::string Pack(const std::string& json);
std::optional<std::string> Unpack(const std::string& blob);
// Bytes of JSON: the server, which unpacks it, has others to serve
constexpr size_t LargestRecord = 8u << 20;

// Asks the server for the copy and puts it in the record's place.
struct Fetched {
    std::string error;      // "" = it is there
    bool answered = false;  // by the server itself; else it may be tried again
};
void Fetch(std::function<void(const Fetched&)> done);
inline const std::string NoCopy = "На сервере нет сохранения";

void CheckConflict();
std::string WhyHeld();                                    // with such a conflict nothing is sent
void AskConflict(int32_t level, int64_t at, bool again);  // `again`: although it was asked before
void MayAskAgain();
void SetLastAt(int64_t unix);
void ForgetCopy();  // all that was known of it: the record is another one

}  // namespace CloudSave

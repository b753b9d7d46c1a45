// Link: what is known of the connection, for the screens that explain it.
#pragma once
#include <string>

#include "Engine/Http.h"
#include "Net/Link/Net.h"

namespace Net {

inline bool Up = false;        // the server answered lately
inline std::string LastError;  // without its address
inline std::string LastHttp;   // how the last request went that needs no session: "auth/guest: ok"
inline bool Maintenance = false;
inline std::string MaintenanceText;

// The texts of failures that say nothing of what was asked
inline const std::string NoLink = "Нет связи с сервером";
inline const std::string Unreadable = "Ошибка ответа сервера";
inline const std::string NotLoggedIn = "Подключаемся к серверу…";
bool Started();   // this game has a server at all
bool Playable();  // Ready, its version is known, and the record here is the account's

// A request with all that the server expects of us but the content type: for what is no JSON (photos, voice).
Engine::Http::Request Dress(const std::string& method, const std::string& path, std::string body = "");

}  // namespace Net

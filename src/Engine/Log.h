// Log: lines with a bracketed tag, from any thread: Log::Info("[Net] connected").
// On the terminal each begins with its time.
// No line ever holds a URL, a query, a token or a password.
#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace Engine::Log {

enum class Level { Info, Warning, Error, Exception };

void Info(std::string_view line);
void Warning(std::string_view line);
void Error(std::string_view line);
void Exception(std::string_view where, std::string_view what);  // with the stack, where the machine gives one

// Every line, on the thread that logged it. What the listener itself logs does not reach it again.
using Listener = std::function<void(Level, const std::string& message, const std::string& stack)>;
void Listen(Listener listener);

// The edge of a callback: runs the function; an exception is logged and gives false.
bool Guard(std::string_view where, const std::function<void()>& run);

void SetQuiet(bool quiet);  // only warnings and worse reach the terminal

}  // namespace Engine::Log

// ProblemReport: what a player sends to support when he cannot play: his words, facts about the phone and the
// connection, and the last lines of the log. A report is kept until the server has taken it.
#pragma once
#include <functional>
#include <string>

namespace ProblemReport {

void Hook();  // at the program's start: from then on the log is remembered
std::string Logs();
std::string Diagnostics();

// The outcome: "#17" when delivered, the server's refusal, or "" when it waits for a connection.
using Outcome = std::function<void(const std::string&)>;
void Send(const std::string& text, Outcome done = {}, const std::string& kind = "");
bool Pending();
inline bool sending = false;
void Tick();  // tries again

}  // namespace ProblemReport

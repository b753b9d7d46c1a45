// ConnDiag: finds out where the connection breaks, from the phone's own network to the login, chooses a
// channel that works and tells the player in plain words. It also runs by itself when the player cannot get
// in.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace ConnDiag {

struct Step {
    enum State { Waiting, Running, Passed, Failed, Skipped };
    std::string name;
    std::string detail;
    State state = Waiting;
    int64_t ms = 0;  // 0 = not measured
};

inline std::vector<Step> Steps;  // of the last run, or of this one
inline bool Running = false;
inline double At = 0;  // its start, the device's time
inline std::string Verdict;

void Run();
void Tick(float dt);
std::string Report();
std::string Mark(const Step& step);
std::string Short(const std::string& error);
std::string MakeVerdict(const std::vector<Step>& steps);

}  // namespace ConnDiag

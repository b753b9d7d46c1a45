// Services: the seven services as tables: who stands on which rung, what he does there and what is said to
// him. Texts alone; the rules are in Careers.cpp and Cases.cpp. Rungs and duties are known by their place in
// the table: add new ones at the end.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace Server::Service {

enum Id : int32_t { Nowhere = -1, Army, Police, Security, Rescue, Health, Government, Gang };

enum class Crime { None = -1, Racket, Raid };  // opens a case that the police see

struct Duty {
    int32_t seconds;
    const char *name, *text;
    const char* goal;  // the title of a task that asks for it
    bool special = false;
    Crime crime = Crime::None;
};

struct Rung {
    const char *name, *post, *insignia;
};

// What people do from one rung on
struct Stage {
    int32_t from;
    const char* name;  // of those who stand there, in two words at most
    const char* goal;  // the title of a task that asks for any duty
    std::vector<Duty> duties;
};

struct Needs {
    Id service = Nowhere;
    int32_t rank = 0;
    const char* text = "Нет, берут всех";
};

// How this service puts it
struct Phrases {
    const char *into, *outOf;            // "в армию", "из армии"
    const char *anyDuty, *duty, *order;  // of tasks: "Любая смена", "Смена", "Операция"
    const char *joined, *promoted;       // {0}: the rank
    const char *promotion, *dutyOver;    // titles
    const char *inBook, *risenInBook;    // {0}: the rank
    const char* salary = "зарплата";
};

struct Info {
    const char *key, *name, *full, *tag, *text;
    int64_t payFrom, payTo;
    bool levels = false;                       // of a job, instead of ranks
    const char *rankEnd = "", *badgeEnd = "";  // "Сержант" + " полиции"; shorter where there is little room
    Needs needs;
    int32_t plate = 0, plateFrom = 0;  // colour of its plates, and the rung from which one may have it
    Phrases words;
    std::vector<Rung> rungs;
    std::vector<Stage> stages;
};

const std::vector<Info>& All();  // by Id
const Info& Of(int32_t service);

Info ArmyInfo();
Info PoliceInfo();
Info SecurityInfo();
Info RescueInfo();
Info HealthInfo();
Info GovernmentInfo();
Info GangInfo();

// What the crime group is after
const std::vector<std::string>& Targets(Crime crime);

}  // namespace Server::Service

// The hall of fame: players whose ideas became part of the game.
#pragma once
#include "Net/Link/Net.h"

struct NFameRow {
    int64_t player = 0;
    int64_t at = 0;  // of the last one, Unix seconds
    std::string nick, title;
    std::string last;  // the title of his last idea
    int32_t count = 0;
    FIELDS(player, at, nick, title, last, count)
};
struct NFameIdea {
    int64_t id = 0, author = 0, at = 0;
    std::string nick, title;
    int32_t talk = 0;  // messages about it
    FIELDS(id, author, at, nick, title, talk)
};
struct NFameRes : NRes {
    std::vector<NFameRow> rows;  // the best first
    std::vector<NFameIdea> ideas;
    FIELDS_OF(NRes, rows, ideas)
};

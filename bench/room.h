// Room: what each limit is multiplied by. The limits are those of the machine that one works on; a slower one, which
// others use too, gets more of it: BENCH_ROOM=4.
#pragma once
#include <cstdlib>

inline double Room() {
    const char* room = std::getenv("BENCH_ROOM");
    return room ? std::atof(room) : 1;
}

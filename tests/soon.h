// Soon: waits for what another thread or program is about to do. On a busy machine that may take long; what never
// comes ends the wait after two minutes, and the test says what it was.
//
//     ASSERT_TRUE(Soon([&] { return server.Data().Find("SELECT 1 FROM lots"); })) << "the server makes some";
//
// What the phone does has the fixture's own Soon, which lets its frames pass meanwhile.
#pragma once
#include <chrono>
#include <thread>

template <class Condition>
bool Soon(Condition condition) {
    using namespace std::chrono;
    for (const auto end = steady_clock::now() + minutes(2); steady_clock::now() < end;) {
        if (condition()) return true;
        std::this_thread::sleep_for(milliseconds(5));
    }
    return bool(condition());
}

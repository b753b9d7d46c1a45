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
    // It looks less and less often: a condition may ask the server, which allows so many requests in a time, and
    // that time stands still here.
    for (const auto begun = steady_clock::now(); steady_clock::now() < begun + minutes(2);) {
        if (condition()) return true;
        std::this_thread::sleep_for(milliseconds(5) + (steady_clock::now() - begun) / 20);
    }
    return bool(condition());
}

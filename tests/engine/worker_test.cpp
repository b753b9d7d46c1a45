// Workers, posted calls and the log: what several threads do at once.
#include "Engine/Worker.h"

#include <gtest/gtest.h>

#include <chrono>
#include <stdexcept>
#include <thread>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Event.h"
#include "Engine/Log.h"
#include "soon.h"

using namespace Engine;
using namespace std::chrono_literals;

namespace {
// Waits for a job and takes its result; a failure inside the job is thrown again from here. The
// job comes in by value, so a copy has to stand for the same work as the original.
template <class T>
T Await(Job<T> job) {
    EXPECT_TRUE(Soon([&] { return job.Done(); }));
    return job.Take();
}
}  // namespace

TEST(Worker, GivesResultsAndFailures) {
    std::vector<Job<int>> jobs;
    for (int i = 0; i < 1000; i++) jobs.push_back(Worker::Start([i] { return i * i; }));
    for (int i = 0; i < 1000; i++) EXPECT_EQ(Await(jobs[size_t(i)]), i * i);
    auto failing = Worker::Start([]() -> int { throw std::runtime_error("no"); });
    EXPECT_THROW(Await(failing), std::runtime_error);
    EXPECT_TRUE(failing.Failed());
    EXPECT_FALSE(Job<int>().Done());
}

TEST(Worker, FinishWaitsForWhatRunsAndStartsAnewLater) {
    // The comma makes the lambda sleep first and then return 1. The pause after it gives the job
    // time to begin, so Finish meets one that is really running.
    auto running = Worker::Start([] { return std::this_thread::sleep_for(50ms), 1; });
    std::this_thread::sleep_for(10ms);
    Worker::Finish();
    EXPECT_TRUE(running.Done());
    EXPECT_EQ(Await(Worker::Start([] { return 2; })), 2);
}

TEST(Worker, PostedCallsRunInOrderOnTheMainThread) {
    std::vector<int> order;
    const auto main = std::this_thread::get_id();
    // The calls are posted from another thread, and the join makes sure that all three are queued
    // before the first RunPosted.
    std::thread([&] {
        for (int i = 0; i < 3; i++)
            Worker::Post([&order, i, main] {
                EXPECT_EQ(std::this_thread::get_id(), main);
                order.push_back(i);
                // Thrown after the push_back, so 1 is in the list and the call for 2 still has to
                // run.
                if (i == 1) throw std::runtime_error("expected in this test");
                // Posted while the queue is being run: 9 must not appear until the second
                // RunPosted.
                if (i == 2) Worker::Post([&order] { order.push_back(9); });
            });
    }).join();
    EXPECT_TRUE(order.empty());
    Worker::RunPosted();
    EXPECT_EQ(order, (std::vector<int>{0, 1, 2}))
        << "a failure stops nobody; new calls wait for the next frame";
    Worker::RunPosted();
    EXPECT_EQ(order.back(), 9);
}

TEST(Log, TellsItsListenerEveryLine) {
    std::vector<std::string> heard;
    std::string stack;
    Log::Listen([&](Log::Level level, const std::string& message, const std::string& where) {
        // Each line heard starts with the number of its level, so 1 marks the warning and 3 the
        // exceptions below.
        heard.push_back(std::to_string(static_cast<int>(level)) + message);
        if (level == Log::Level::Exception) stack = where;
        Log::Info("[test] from the listener itself: does not reach it again");
    });
    Log::Warning("[test] a warning, expected");
    EXPECT_FALSE(Log::Guard("test", [] { throw std::runtime_error("expected"); }));
    // Something thrown that isn't a std::exception has no message, so the log calls it an unknown
    // exception.
    EXPECT_FALSE(Log::Guard("test", [] { throw 5; }));
    EXPECT_TRUE(Log::Guard("test", [] {}));
    // The listener refers to local variables of this test and must be gone before they are.
    Log::Listen(nullptr);
    Log::Info("[test] nobody listens");
    EXPECT_EQ(heard, (std::vector<std::string>{"1[test] a warning, expected", "3[test] expected",
                                               "3[test] unknown exception"}));
    EXPECT_FALSE(stack.empty());
}

TEST(Log, ShowsTheTimeOfEachMessage) {
    const auto now = [] { return Clock::Format(Clock::Utc(), "yyyy-MM-dd HH:mm:ss"); };
    const auto before = now();
    testing::internal::CaptureStderr();
    Log::Warning("[test] two\nlines");
    const auto shown = testing::internal::GetCapturedStderr(), time = shown.substr(0, before.size());
    EXPECT_EQ(shown, time + " warning: [test] two\nlines\n");
    // The clock may tick between the calls, so the time only has to lie between the two readings.
    // With the year first and fixed widths, comparing as text is comparing by time.
    EXPECT_TRUE(before <= time && time <= now()) << time;
}

/*
 * Checks how coroutine tasks started on an object are carried on by frames. Run goes to the first
 * wait at once; after that each Frame call resumes a task whose wait is over. The tests cover
 * conditions, time, nested tasks, exceptions and the end of the host object, mostly by what a task
 * has written down between frames.
 */
#include "Engine/Task.h"

#include <string>

#include "stage.h"

using namespace Engine;

namespace {

using TaskTest = Stage;

TEST_F(TaskTest, TheFirstStepRunsInTheStartingCallThenOneAFrame) {
    std::string told;
    bool ready = false;
    screen->Run([&]() -> Task {
        told += "first ";
        co_await NextFrame();
        told += "second ";
        co_await Until([&] { return ready; });
        told += "ready ";
        co_await Seconds(0.5);
        told += "later ";
    });
    EXPECT_EQ(told, "first ");
    Frame();
    EXPECT_EQ(told, "first second ");
    // The condition is still false in this frame, so the task stays where it is.
    Frame();
    ready = true;
    Frame();
    EXPECT_EQ(told, "first second ready ");
    Frame(0.4f);
    EXPECT_EQ(told, "first second ready ");
    // 0.4 alone is short of the 0.5 seconds; with this step 0.6 have passed.
    Frame(0.2f);
    EXPECT_EQ(told, "first second ready later ");
}

// What a condition holds must be given back exactly once.
TEST_F(TaskTest, WaitsForAnythingThatHasAnEnd) {
    struct Work {
        std::shared_ptr<bool> over;
        bool Done() const { return *over; }
    };
    auto over = std::make_shared<bool>(false);
    int steps = 0;
    screen->Run([&]() -> Task {
        auto call = std::make_shared<Work>(Work{over});
        // Until takes a pointer to something with Done() as well as a plain condition.
        co_await Until(call);
        steps++;
        co_await Until([over] { return !*over; });
        steps++;
    });
    Frame();
    EXPECT_EQ(steps, 0);
    *over = true;
    Frame();
    EXPECT_EQ(steps, 1);
    *over = false;
    Frame();
    EXPECT_EQ(steps, 2);
    // Work held one copy and the second condition another. A count of 1 means both were released,
    // and only the test's own is left.
    EXPECT_EQ(over.use_count(), 1);
}

Task Inner(std::string& told, bool fails) {
    told += "inner ";
    co_await NextFrame();
    // Thrown after a wait, so it arises in a later frame and must still reach the task that awaits
    // this one.
    if (fails) throw std::runtime_error("expected in this test");
    told += "done ";
}

TEST_F(TaskTest, ATaskWaitsForAnother) {
    std::string told;
    screen->Run([&]() -> Task {
        co_await Inner(told, false);
        told += "outer ";
        try {
            co_await Inner(told, true);
        } catch (const std::exception&) {
            told += "caught ";
        }
    });
    EXPECT_EQ(told, "inner ");
    Frame();
    // One frame ends the first inner task, resumes the outer one and runs the second inner task to
    // its wait.
    EXPECT_EQ(told, "inner done outer inner ");
    Frame();
    EXPECT_EQ(told, "inner done outer inner caught ");
}

TEST_F(TaskTest, TasksEndWithTheirObject) {
    auto host = Object::Create("Host", screen);
    int steps = 0;
    auto freed = std::make_shared<int>();
    const auto counting = [&steps, freed]() -> Task {
        for (;;) {
            steps++;
            co_await NextFrame();
        }
    };
    host->Run(counting);
    host->Run(counting);
    host->SetActive(false);  // a hidden object's tasks go on
    Frame();
    // Two tasks, each with one step at the start and one in the frame.
    EXPECT_EQ(steps, 4);
    host->Destroy();
    Frame();
    EXPECT_EQ(steps, 4);
    EXPECT_EQ(freed.use_count(), 2);  // this one and the lambda above
}

TEST_F(TaskTest, AStepMayDestroyItsHostAndFinishes) {
    auto host = Object::Create("Host", screen);
    std::string told;
    host->Run(
        [&told, host, text = std::string("a text too long to stay inside the string itself")]() -> Task {
            co_await NextFrame();
            // The running step still reads its captures on the next line, so they may be freed
            // only once it has reached a wait.
            host->Destroy();
            told += host ? "alive" : text;
            co_await NextFrame();
            told += "never";
        });
    Frame();
    Frame();
    EXPECT_EQ(told, "a text too long to stay inside the string itself");
}

TEST_F(TaskTest, AnExceptionEndsOnlyItsTask) {
    int steps = 0;
    screen->Run([]() -> Task {
        co_await NextFrame();
        throw std::runtime_error("expected in this test");
    });
    screen->Run([&]() -> Task {
        // The count grows only after a wait is over, so two frames give 2, though the other task
        // threw in the first.
        for (;; steps++) co_await NextFrame();
    });
    Frame();
    Frame();
    EXPECT_EQ(steps, 2);
}

}  // namespace

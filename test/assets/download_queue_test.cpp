/*
 * Checks which downloads the queue starts, in what order, and how it behaves when the server can't
 * be reached. Ask enqueues a download that stays open until the test calls Finish or Fail for its
 * key, and each of these runs a frame so that the queue can react and fill the free slot. The list
 * of begun keys shows real starts and not requests. Finish and Fail make sense only for a key that
 * has begun.
 */
#include "assets/download/download_queue.h"

#include "test/support/game_test.h"

using namespace assets;

namespace {

struct DownloadQueueTest : test::GameTest {
    engine::Own<DownloadQueue> queue =
        engine::Make<DownloadQueue>(DownloadQueue::Limits{.maxConcurrent = 4, .maxBackground = 2, .failFastAfter = 3});
    std::map<std::string, engine::Completion<Bytes>> running;
    std::vector<std::string> begun;

    engine::Task<Bytes> Ask(const std::string& key, DownloadPriority priority) {
        return queue->Enqueue(key, priority, {queue.get(), [this, key] {
                                                  // A fresh completion is stored under the key, and
                                                  // the download stays open until the test settles it.
                                                  begun.push_back(key);
                                                  return (running[key] = {}).Result();
                                              }});
    }
    void Finish(const std::string& key) {
        // The content of the file is its key, so a result shows which download it came from.
        running[key].Set(Bytes(std::make_shared<std::string>(key)));
        loop.Frame();
    }
    // An unreachable server and an error such as 404 are different exceptions, because the queue
    // counts just the first towards failing fast.
    void Fail(const std::string& key, bool unreachable = true) {
        running[key].Fail(unreachable ? std::make_exception_ptr(DownloadUnreachableException("refused"))
                                      : std::make_exception_ptr(std::runtime_error("404")));
        loop.Frame();
    }
    /// What came of a request: a file, nothing, an error, or still waiting.
    static std::string Of(const engine::Task<Bytes>& task) {
        if (!task.Done()) return "waits";
        try {
            // On a finished task this returns the result or throws the stored error again.
            auto bytes = task.await_resume();
            return bytes ? *bytes : "nothing";
        } catch (const std::exception& e) {
            return e.what();
        }
    }
};

}  // namespace

TEST_F(DownloadQueueTest, WhatIsSeenOvertakesWhatIsNot) {
    using enum DownloadPriority;
    std::vector<engine::Task<Bytes>> all;
    for (auto key : {"a", "b", "c", "d"})
        all.push_back(Ask(key, Icon));
    EXPECT_EQ(begun, (std::vector<std::string>{"a", "b"}));  // the rest of the slots is for what is seen
    all.push_back(Ask("owned", Owned));
    for (auto key : {"1", "2", "3"})
        all.push_back(Ask(key, Visible));
    // "owned" is background work too and finds both of its slots taken. "1" and "2" fill the four
    // slots, so "3" has to wait.
    EXPECT_EQ(begun, (std::vector<std::string>{"a", "b", "1", "2"}));

    // The second request lifts the waiting "d" from Icon to Visible, so it starts right after "3"
    // and before "owned".
    auto again = Ask("d", Visible);  // one download for both
    Finish("a");
    Finish("b");
    Finish("1");
    EXPECT_EQ(begun, (std::vector<std::string>{"a", "b", "1", "2", "3", "d", "owned"}));
    Finish("d");
    EXPECT_EQ(Of(again), "d");
    EXPECT_EQ(Of(all[3]), "d");
    // "c" began when "d" finished, so it can be finished here as the last one.
    for (auto key : {"2", "3", "owned", "c"})
        Finish(key);
    EXPECT_EQ(queue->Running() + int(queue->Waiting()), 0);
}

TEST_F(DownloadQueueTest, AServerThatIsAwayIsLeftAloneForAWhile) {
    using enum DownloadPriority;
    int recovered = 0;
    queue->Recovered.Add(queue.get(), [&] { ++recovered; });
    std::vector<engine::Task<Bytes>> tasks;
    for (auto key : {"1", "2", "3", "4", "5"})
        tasks.push_back(Ask(key, Visible));
    Fail("1");
    Fail("2", false);  // an answer, if not a good one: says nothing about the way there
    Fail("3");
    // Two unreachable so far. The 404 between them neither adds to the count nor resets it, as the
    // failure of "4" below makes the third.
    EXPECT_FALSE(queue->IsFailingFast());
    tasks.push_back(Ask("6", Icon));
    tasks.push_back(Ask("7", Icon));
    // "4" and "5" are running, "6" and "7" take the two background slots, and "8" is left waiting.
    tasks.push_back(Ask("8", Icon));
    Fail("4");
    EXPECT_TRUE(queue->IsFailingFast());
    EXPECT_EQ(Of(tasks[0]) + Of(tasks[1]) + Of(tasks[2]) + Of(tasks[3]), "refused404refusedrefused");
    EXPECT_EQ(Of(tasks[7]), "nothing");           // it waited
    EXPECT_EQ(Of(Ask("9", Visible)), "nothing");  // and who comes now need not
    Finish("5");                                  // what ran goes on, and shows that the server is back
    EXPECT_EQ(Of(tasks[4]), "5");
    EXPECT_FALSE(queue->IsFailingFast());
    EXPECT_EQ(recovered, 1);
    // Further successes don't signal again, since the queue is no longer failing fast.
    Finish("6");
    Finish("7");
    EXPECT_EQ(recovered, 1);

    for (auto key : {"x", "y", "z"}) {
        auto task = Ask(key, Visible);
        Fail(key);
        EXPECT_EQ(Of(task), "refused");
    }
    // The queue opens for another try between 14.9 and 15.1 s after the third failure.
    loop.Run(14.9);
    EXPECT_EQ(Of(Ask("late", Visible)), "nothing");
    loop.Run(0.2);
    auto task = Ask("later", Visible);
    // After that pause one failure is enough to close the queue again, where it took three before.
    Fail("later");  // still away: refused again at once
    EXPECT_EQ(Of(task), "refused");
    EXPECT_EQ(Of(Ask("now", Visible)), "nothing");
    queue->ResetFailFast();  // the player wants to try
    auto wanted = Ask("now", Visible);
    Finish("now");
    EXPECT_EQ(Of(wanted), "now");
    // The whole second outage adds one recovery, despite the failed try in between.
    EXPECT_EQ(recovered, 2);
}

TEST_F(DownloadQueueTest, WithoutLimitsAllRunAtOnce) {
    // Zero means no limit, for background work as well: five Icon requests would otherwise wait
    // for slots.
    queue = engine::Make<DownloadQueue>(DownloadQueue::Limits{.maxConcurrent = 0, .maxBackground = 0});
    std::vector<engine::Task<Bytes>> all;
    for (auto key : {"a", "b", "c", "d", "e"})
        all.push_back(Ask(key, DownloadPriority::Icon));
    EXPECT_EQ(begun.size(), 5u);
}

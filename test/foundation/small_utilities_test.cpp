/*
 * Checks small helpers one behaviour at a time on the shared GameTest fixture. Some tests look at
 * the same data from two sides, through a reference taken before a change or a second DataManager
 * made after the first one wrote. The background tests use promises as gates, so the order between
 * worker and main thread is fixed rather than left to timing.
 */
#include <future>

#include "foundation/data/data_manager.h"
#include "foundation/services/event_container.h"
#include "foundation/util/ad_policy_response.h"
#include "foundation/util/background.h"
#include "foundation/util/list_utilities.h"
#include "foundation/util/utility.h"
#include "test/support/game_test.h"
#include "test/support/recording_device.h"

namespace foundation {
namespace {

using engine::Json;
using SmallUtilities = test::GameTest;

TEST_F(SmallUtilities, ReadersSeeTheRecordedEventsLive) {
    ServiceLocator::Init();
    EventSystem_ServiceInstaller::Install();
    // Taken before anything is added, so the later checks hold only if this refers to the live
    // container and not to a copy.
    const RecordedEvents& events = ServiceLocator::Find<EventProviderPort>().GetEvents();
    auto& registry = ServiceLocator::Find<EventRegistryPort>();
    const auto heal = std::make_shared<UserActionEvents>();
    registry.AddEvent(heal);
    registry.AddEvent(heal);
    EXPECT_EQ(events, (RecordedEvents{heal, heal}));
    registry.Clear();
    EXPECT_TRUE(events.empty());
}

TEST_F(SmallUtilities, TheFirstAdPolicyCountsEvenWhenInactive) {
    // The first entry with the right name wins even though it is inactive, and the later one is
    // not merged in, so serviceTypes stays empty. The bare 7 is skipped, and the number 2 is read
    // as text.
    const auto model = AdPolicyResponse(Json::Parse(R"([{"json_config": [7, {"name": "other"},
        {"name": "adnetwork_policy", "is_active": false, "config": {"policy": "p", "priorityList": ["a", 2]}},
        {"name": "adnetwork_policy", "config": {"serviceTypes": ["b"]}}]}])"))
                           .adPolicyConfigModel;
    EXPECT_EQ(engine::ToJson(model).Text(), R"({"policy":"p","priorityList":["a","2"],"serviceTypes":[]})");
    for (auto without : {"{}", "[]", "[1]", R"([{"json_config": []}])"})
        EXPECT_FALSE(AdPolicyResponse(Json::Parse(without)).adPolicyConfigModel) << without;
}

TEST_F(SmallUtilities, ListsAreJoinedAndSortedByAKey) {
    const std::vector<int> first{31, 12}, second{23};
    auto all = Utility::JoinLists({&first, static_cast<decltype(&first)>(nullptr), &second});
    EXPECT_EQ(all, Utility::AppendLists(first, second));
    // The keys are the last digits: 31, 12, 23 give 1, 2, 3, so descending order is 23, 12, 31.
    Utility::QuickSort(all, [](int number) { return number % 10; }, Utility::SortOrder::Descending);
    EXPECT_EQ(all, (std::vector{23, 12, 31}));
}

TEST_F(SmallUtilities, LocalUnixTimeAddsTheDevicesOffset) {
    test::RecordingDevice device;
    EXPECT_EQ(Utility::GetLocalCurrentUnixTime() - Utility::GetCurrentUnixTime(), device.utcOffsetMinutes * 60);
}

TEST_F(SmallUtilities, AMapFieldStoresANewKeyAndRefusesAKnownOne) {
    using Seen = HasSeenStarterPackPackageReminderPopupDictionaryDto;
    engine::Make<DataManager>()->GetFieldOfType<Seen>().AppendKeyValue(7, true);
    // A second manager plays the next start of the game and must find what the first one stored.
    auto restarted = engine::Make<DataManager>();
    EXPECT_THROW(restarted->GetFieldOfType<Seen>().AppendKeyValue(7, false), std::invalid_argument);
    EXPECT_TRUE(restarted->GetFieldOfType<Seen>().value.at(7));
}

TEST_F(SmallUtilities, AFailureInTheBackgroundIsLoggedOnTheMainThread) {
    std::promise<void> logged;
    // A shared_ptr calls its deleter even for a null pointer. The deleter runs when the task's
    // closure is destroyed, which holds the worker there until the promise is set.
    const auto wait = [until = logged.get_future().share()](void*) { until.wait(); };
    // The thread is done with its work only after the main thread has heard the result.
    Background::Run([last = std::shared_ptr<void>(nullptr, wait)] { throw std::runtime_error("broken"); }).Forget();
    test::RunFor(0.1);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"task that nobody awaited: broken"});
    logged.set_value();
}

TEST_F(SmallUtilities, TheEndOfTheProgramWaitsForTheBackgroundButNotForEver) {
    std::promise<void> released;
    bool isWritten = false;
    Background::Run([wait = released.get_future().share()] { wait.wait(); }).Forget();
    Background::Run([&] { isWritten = true; }).Forget();
    // The first task still waits at its gate, so this short wait must give up and report false.
    EXPECT_FALSE(Background::Finish(0.01));
    released.set_value();
    // Only a finished wait makes it right to read isWritten, which the second task writes through
    // a reference.
    EXPECT_TRUE(Background::Finish(60));
    EXPECT_TRUE(isWritten);
}

}  // namespace
}  // namespace foundation

/*
 * Sends messages through the static registry and notes which presenters heard them, in which form
 * and in what order. Messages that come before SetReady wait and are then delivered, live ones in
 * the form used for a rejoin. Presenters add lines to one shared list; Heard runs frames so that
 * asynchronous ones can finish, then empties it. The later tests cover presenters that throw, end,
 * or change the registry during a call.
 */
#include "match/transport/registry/presenter_registry.h"

#include <gmock/gmock.h>

#include "match/transport/contract/flow.h"
#include "test/support/game_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace match {
namespace {

// Shared by all presenters and kept outside them, so it outlives them and has to be cleared for
// each test.
std::vector<std::string> heard;

/// Tells the forms of some messages apart, others not.
struct DayPresenter : engine::Object {
    explicit DayPresenter(std::string name) : name(name) {
        // A bare type brings both the live and the rejoin form; naming GeneralResponseModel brings
        // the live one alone. A rejoin GameEnded is therefore heard by nobody.
        PresenterRegistry::Register<DayAnnouncementResponse, NightAnnouncementResponse, GeneralResponseModel<GameEnded>,
                                    GeneralResponseModel<PlayerPingResponse>, CancelGameNotification>(this);
    }
    void Present(const GeneralResponseModel<DayAnnouncementResponse>& day) {
        if (day.response.Day == 13) throw std::runtime_error("unlucky");
        Note("day", day.response.Day);
    }
    engine::Task<> Present(RejoinResponseModel<DayAnnouncementResponse> day) {
        // Delays the note by a frame, which is why "past day 1" comes after "end 0" although day 1
        // was sent first.
        co_await engine::NextFrame();
        Note("past day", day.response.Day);
    }
    void Present(const NightAnnouncementResponse& night) { Note("night", night.NightNumber); }
    void Present(const GeneralResponseModel<GameEnded>&) { Note("end", 0); }
    void Present(const GeneralResponseModel<PlayerPingResponse>& ping) { Note("ping", ping.response.PlayerId); }
    void Present(const CancelGameNotification&) { Note("cancelled", 0); }
    void Note(const std::string& what, int number) { heard.push_back(fmt::format("{}{} {}", name, what, number)); }
    std::string name;
};

struct Registry : test::GameTest {
    // The registry is static, so presenters and readiness from an earlier test would otherwise
    // carry over.
    Registry() {
        heard.clear();
        PresenterRegistry::Clear();
    }
    template <class T> void Live(T response) { PresenterRegistry::InvokePresenters(GeneralResponseModel<T>{response}); }
    std::vector<std::string> Heard() {
        loop.Frame();
        loop.Frame();
        return std::exchange(heard, {});
    }
};

TEST_F(Registry, MessagesWaitForTheFeaturesAndThenComeAsToldAgain) {
    Live(DayAnnouncementResponse{.Day = 1});
    // A ping is worthless once it is old: it is missing from the list after SetReady, while the
    // same ping sent later is heard.
    Live(PlayerPingResponse{.PlayerId = 4});
    Live(NightAnnouncementResponse{.NightNumber = 1});
    PresenterRegistry::InvokePresenters(RejoinResponseModel<NightAnnouncementResponse>{{.NightNumber = 2}});
    Live(GameEnded());
    auto presenter = engine::Make<DayPresenter>("");
    // Registering is not enough to release what waits.
    EXPECT_THAT(Heard(), ElementsAre());
    PresenterRegistry::SetReady();
    EXPECT_THAT(Heard(), ElementsAre("night 1", "night 2", "end 0", "past day 1"));

    Live(DayAnnouncementResponse{.Day = 2});
    Live(PlayerPingResponse{.PlayerId = 4});
    PresenterRegistry::InvokePresenters(CancelGameNotification());
    PresenterRegistry::InvokePresenters(RejoinResponseModel<DayAnnouncementResponse>{{.Day = 3}});
    PresenterRegistry::InvokePresenters(RejoinResponseModel<GameEnded>());  // nobody asked for it
    EXPECT_THAT(Heard(), ElementsAre("day 2", "ping 4", "cancelled 0", "past day 3"));

    Message untyped = GeneralResponseModel<DayAnnouncementResponse>{{.Day = 4}};
    // With this flag even a live message reaches the overload for the rejoin form.
    untyped.untyped = true;
    PresenterRegistry::InvokePresenters(untyped);
    EXPECT_THAT(Heard(), ElementsAre("past day 4"));
}

TEST_F(Registry, ClearForgetsPresentersAndWhatWaited) {
    Live(NightAnnouncementResponse{.NightNumber = 1});
    // Night 1 was still waiting, so the presenter registered afterwards must not get it.
    PresenterRegistry::Clear();
    auto presenter = engine::Make<DayPresenter>("");
    PresenterRegistry::SetReady();
    Live(NightAnnouncementResponse{.NightNumber = 2});
    EXPECT_THAT(Heard(), ElementsAre("night 2"));
    PresenterRegistry::Clear();
    PresenterRegistry::SetReady();
    // The presenter still exists, but the registry has forgotten it.
    Live(NightAnnouncementResponse{.NightNumber = 3});
    EXPECT_THAT(Heard(), ElementsAre());
}

TEST_F(Registry, APresenterThatFailsOrEndsStopsNobody) {
    auto first = engine::Make<DayPresenter>("first "), second = engine::Make<DayPresenter>("second ");
    PresenterRegistry::SetReady();
    // Both presenters throw on day 13. Neither exception may leave the call, and two errors are
    // logged.
    Live(DayAnnouncementResponse{.Day = 13});
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("DayAnnouncementResponse"), HasSubstr("unlucky")));
    // The presenter does not unregister itself, so the registry has to notice that it has ended.
    first = nullptr;
    Live(DayAnnouncementResponse{.Day = 2});
    EXPECT_THAT(Heard(), ElementsAre("second day 2"));
}

/// Ends the match with its first message, or brings a presenter.
struct Meddler : engine::Object {
    explicit Meddler(bool ends) : ends(ends) { PresenterRegistry::Register<NightAnnouncementResponse>(this); }
    void Present(const NightAnnouncementResponse&) {
        if (ends)
            PresenterRegistry::Clear();
        else if (!other)
            other = engine::Make<DayPresenter>("late ");
    }
    bool ends;
    engine::Own<DayPresenter> other;
};

TEST_F(Registry, PresentersMayChangeTheRegistryWhileTheyAreCalled) {
    Live(NightAnnouncementResponse{.NightNumber = 1});
    Live(NightAnnouncementResponse{.NightNumber = 2});
    auto meddler = engine::Make<Meddler>(false);
    PresenterRegistry::SetReady();
    // The late presenter was registered while night 1 was being delivered and still gets it, along
    // with night 2.
    EXPECT_THAT(Heard(), ElementsAre("late night 1", "late night 2"));

    PresenterRegistry::Clear();
    Live(NightAnnouncementResponse{.NightNumber = 3});
    Live(NightAnnouncementResponse{.NightNumber = 4});
    // Registered before the other presenter. Its Clear during night 3 must keep both that message
    // from the presenter after it and the waiting night 4 from everyone.
    auto ender = engine::Make<Meddler>(true);
    auto presenter = engine::Make<DayPresenter>("");
    PresenterRegistry::SetReady();
    EXPECT_THAT(Heard(), ElementsAre());
}

}  // namespace
}  // namespace match

#pragma once
#include <set>

#include "engine/kernel/resources.h"
#include "practice/match/table.h"
#include "test/support/match_test.h"
#include "test/support/reactions.h"

namespace test {

/// A whole match by the real rules, without a server: nine practice players sit at the table, and a tenth plays on our
/// seat as long as the test lets it.
///
///     Deal(7);                                                              // another match for each number
///     ASSERT_TRUE(PlayUntil([&] { return Shows("شب اول"); }));
///     Picture("first_night");
///     EnterMatch();                                                         // falls out of the game, and comes back
///     EXPECT_TRUE(PlayToTheEnd());
///
/// The rules are those of resources/practice/match.json, and what both sides say is packed and unpacked as on the wire.
class PlayedMatchTest : public MatchTest {
protected:
    explicit PlayedMatchTest(match::FeatureInitializerRepository features = match::MatchFeatures())
        : MatchTest(std::move(features)) {
        SwitchReactionsOn();
        server->answer = [this](const match::Message& message) { asked_.push_back(Carried(message)); };
        loop.update.Add(follower_.get(), [this](double) { Serve(); });
    }

    /// A new match, which the scene joins.
    void Deal(std::uint64_t seed, match::RoleType role = {}, double speed = 1) {
        const auto file = engine::Json::Parse(engine::Resources::Text("practice/match.json"));
        auto rules = engine::FromJson<practice::MatchRules>(file["rules"]);
        rules.speed = speed;
        if (changeRules) changeRules(rules);
        if (role != match::RoleType()) rules.role = engine::EnumName(role);
        std::vector<practice::Table::Guest> guests;
        for (auto& profile : StartMessage().profiles)
            guests.push_back({profile, int(guests.size()) == ourSeat});
        if (led) guests.push_back({MasterProfile(), ourSeat == practice::kMaster});
        table_ =
            std::make_unique<practice::Table>(rules, id, seed, guests, engine::FromJson<practice::Lines>(file["lines"]),
                                              [this](int seat, const match::Message& message) {
                                                  if (seat == ourSeat) told_.push_back(Carried(message));
                                              });
        if (ourSeat != practice::kMaster)
            deputy_.emplace(ourSeat, rules, practice::Temper::Of(7), seed, [this](const match::Message& request) {
                if (playsForUs) asked_.push_back(request);
            });
        asked_.clear();
        told_.clear();
        EnterMatch();
    }
    /// False when it hasn't come to that after so many minutes.
    bool PlayUntil(const std::function<bool()>& done, double minutes = 60) {
        return test::RunUntil(done, minutes * 60, 0.1);
    }
    bool PlayToTheEnd() {
        return PlayUntil([this] { return table_->Finished(); });
    }
    /// After a moment somebody plays on in our place, until EnterMatch.
    void LoseConnection() {
        table_->Leave(ourSeat);
        playsForUs = false;
    }
    /// Leaves the table for good.
    void GoHome() {
        deputy_.reset();
        table_.reset();
        server->sent.clear();
        match::MetaNavigator::NavigateToMeta();
        loop.Run(5, 0.1);
    }
    const practice::Referee& Referee() const { return table_->GetReferee(); }
    /// Who is out, as the referee has it.
    std::set<int> Out() const {
        std::set<int> out;
        for (int seat = 0; seat < practice::kSeats; ++seat)
            if (!Referee().AllSeats()[std::size_t(seat)].lives) out.insert(seat);
        return out;
    }

    /// Names of the messages for which the match has no presenter.
    std::set<std::string> Unheard() const {
        std::set<std::string> names;
        for (auto& kind : toldKinds_)
            if (!match::PresenterRegistry::IsHeard(kind)) names.insert(kind.Name());
        return names;
    }

    static match::Profile MasterProfile() { return {.name = "استاد بهرام", .avatarId = "14", .sId = 110}; }

    std::function<void(practice::MatchRules&)> changeRules;  // set before Deal
    bool playsForUs = true;
    bool standsStill = false;  // nobody at the table does anything, and no phase ends
    bool led = false;          // by a game master; set before Deal
    int ourSeat = 0;           // on practice::kMaster nobody plays for us

private:
    static match::Message Carried(const match::Message& message) {
        return match::RpcProtocolV2_0::UnpackMessage(match::RpcProtocolV2_0::PackMessage(message));
    }
    /// What both sides have said reaches the other at the next frame.
    void Serve() {
        if (!table_) return;
        for (auto& message : std::exchange(asked_, {})) {
            if (message.Body<match::JoinToRoomRequest>())
                table_->Join(ourSeat);
            else
                table_->HandleRequest(ourSeat, message);
        }
        if (!standsStill) table_->Advance(Now());
        for (auto& message : std::exchange(told_, {})) {
            if (deputy_) deputy_->HandleMessage(message, Now());
            toldKinds_.insert(message.kind);
            match::PresenterRegistry::InvokePresenters(message);
        }
        if (deputy_ && !standsStill) deputy_->Advance(Now());
    }

    std::unique_ptr<practice::Table> table_;
    std::optional<practice::PracticePlayer> deputy_;
    std::vector<match::Message> asked_, told_;
    std::set<match::MessageKind> toldKinds_;
    engine::Own<engine::Object> follower_ = engine::Make<engine::Object>();
};

}  // namespace test

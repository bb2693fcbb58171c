#pragma once
#include "practice/match/chat_room.h"
#include "practice/match/practice_master.h"
#include "practice/match/practice_player.h"
#include "practice/match/referee.h"

namespace practice {

/// One match and its seats: people, and a practice player on every seat that has no person now. It keeps a recap of
/// each seat's messages, for rejoining players and for spectators.
class Table {
public:
    struct Guest {
        match::Profile profile;
        bool person = false;
        bool isNew = false;  // to the game: this is their first match
    };
    /// To a person who is here, or to all who watch (Referee::kWatchers).
    using Send = std::function<void(int seat, const match::Message& message)>;
    /// An eleventh guest is the game master.
    Table(MatchRules rules, match::Guid id, std::uint64_t seed, std::vector<Guest> guests, Lines lines, Send send);
    Table(const Table&) = delete;

    /// Carries out what is due. The match begins when all people are here, or when the others have waited long enough.
    void Advance(DateTime now);
    DateTime Due() const;

    /// A person sits down, or comes back to a running match and is told how it stands.
    void Join(int seat, std::string voice = "");
    /// A person is gone. After a moment a practice player plays on in their place, until they come back.
    void Leave(int seat);
    /// A moment of a person's speech, which the practice players hear when it is that person's turn.
    void HearSpeech(int seat);
    void SetWallets(Wallets wallets) { referee_.SetWallets(std::move(wallets)); }
    bool HandleRequest(int seat, const match::Message& request);
    /// What brings a newcomer up to date: a person on a seat, or a spectator.
    std::vector<match::Message> Recap(int seat) const;

    /// Seats and spectators.
    template <class T> void Broadcast(T response) {
        response.MatchId = id_;
        match::Message message = match::GeneralResponseModel<T>{std::move(response)};
        for (int seat = Referee::kWatchers; seat < Size(); ++seat)
            Deliver(seat, message);
    }

    int Size() const { return int(places_.size()); }
    bool Begun() const { return begun_; }
    bool Finished() const { return referee_.Over(); }  // there is a winner; people may still talk
    bool Closed() const { return closed_; }
    bool Here(int seat) const { return At(seat).here; }
    /// Its person went while still in the game, and hasn't come back.
    bool Abandoned(int seat) const { return At(seat).abandoned; }
    const Referee& GetReferee() const { return referee_; }
    const match::Guid& Id() const { return id_; }

private:
    struct Place {
        match::Profile profile;
        bool person = false, isNew = false, here = false, abandoned = false;
        std::string voice;
        std::optional<DateTime> left;
        std::optional<PracticePlayer> player;
        std::vector<match::Message> recap;  // the messages that still apply, in order
    };
    Place& At(int seat) { return places_[std::size_t(seat)]; }
    const Place& At(int seat) const { return places_[std::size_t(seat)]; }
    void Deliver(int seat, const match::Message& message);
    /// False when the referee doesn't take it.
    bool Act(int seat, const match::Message& request);
    void SeatPracticePlayer(int seat);
    void Begin();
    void HurryIfPeopleAreOut();
    void SendStart(int seat);
    template <class Start> Start StartMessage() const;
    std::vector<match::PlayerVoiceChatDto> Voices() const;
    DateTime TimeAfter(double seconds) const {
        return now_ + foundation::TimeSpan(std::int64_t(seconds * 1000 / rules_.speed));
    }

    MatchRules rules_;
    match::Guid id_;
    std::mt19937_64 random_;
    Send send_;
    DateTime now_, waitsUntil_, standsAt_;
    std::optional<DateTime> ends_;
    bool begun_ = false, closed_ = false, hurried_ = false;
    std::vector<Place> places_;
    std::optional<PracticeMaster> master_;        // while no person leads a led match
    std::vector<match::Message> spectatorRecap_;  // to spectators
    Referee referee_;
    ChatRoom chat_;
};

}  // namespace practice

#pragma once
#include <map>

#include "engine/kernel/task.h"
#include "shop/payment/billing/payment_model.h"
#include "ui/popups/popup_message.h"

namespace shop::payment {

/// The amount of everything that the player holds, by its name in lower case.
using Holdings = std::map<std::string, int>;

/// What a purchase changes in the buyer's holdings: the price is below zero, the goods are above.
struct Exchange {
    Holdings changes;
    FIELDS(changes)
    void Add(const std::string& name, int amount);
};

/// How a purchase stands. The device stores the numbers.
enum class SaleOutcome {
    Open,      // it is being asked for
    PageLeft,  // not paid yet, but its pay page may still be open
    NotMade,
    Made,
    Refused,     // it was paid, and the money comes back
    Unclear,     // nothing tells it
    PageUnclear  // nothing tells it, and its pay page may still be open
};
inline bool IsPageOpen(SaleOutcome outcome) {
    return outcome == SaleOutcome::PageLeft || outcome == SaleOutcome::PageUnclear;
}

/// A service that says something at the table of a running match, where no popup may open by itself.
struct MatchTable {
    virtual ~MatchTable() = default;
    /// False without a match.
    virtual bool Tell(const std::string& text) = 0;
    /// While a rejoin is about to replace the table, and what it shows with it.
    virtual bool IsHidden() const = 0;
};

/// One purchase, from before its payment until the player knows how it ended: what was ordered and for whom, how it
/// stands, and the one message that speaks of it. The device keeps each change of the note.
class PurchaseRecord final : public engine::Object {
public:
    enum class Road { Wallet, Store, PayPage };
    /// What the device keeps over a restart.
    struct Note {
        std::string id;  // the return link of its pay page has it, too
        Road road = Road::Wallet;
        std::string order;                   // any text that tells what is bought, and for whom
        billing::VerificationModel payment;  // for money; the token is empty until the store has said it
        Exchange exchange;
        Holdings before;           // to compare with
        std::int64_t begunAt = 0;  // Unix seconds
        SaleOutcome outcome = SaleOutcome::Open;
        bool isAwaited = false;  // the player has read that they will hear of it
        bool isTold = false;
        FIELDS(kLenient, id, road, order, payment, exchange, before, begunAt, outcome, isAwaited, isTold)
    };

    explicit PurchaseRecord(Note note) : note_(std::move(note)) {}
    const Note& GetNote() const { return note_; }

    // The steps of its life. Whoever makes the purchase tells the player how it ended, until it lets go. A record that
    // comes from the device was let go.
    void BeginPayment();
    /// No answer has come. `check` ends when the outcome is known.
    void BeginCheck(engine::Task<SaleOutcome> check);
    void LetGo() { stage_ = Stage::LetGo; }
    bool IsBeingPaid() const { return stage_ == Stage::Paying; }
    bool IsLetGo() const { return stage_ == Stage::LetGo; }
    /// Nothing when its outcome isn't being asked for.
    std::optional<engine::Task<SaleOutcome>> RunningCheck() const;

    // What becomes known
    void NotePayment(const billing::VerificationModel& payment);
    /// True for news.
    bool NoteOutcome(SaleOutcome outcome);
    /// The holdings from which its own changes will be told.
    void CompareWith(Holdings before);
    /// What another purchase has changed doesn't speak of this one.
    void LeaveOut(const Exchange& ofAnother);

    // What the player hears
    /// Says how it stands, over whatever is open: the answer to a tap.
    void Answer();
    /// The same, and that they will hear how it ended.
    void PromiseNews();
    /// The same for a player who is busy with something else: in place of the last message of this purchase, or else
    /// between two popups, at home or at a match's table.
    engine::Task<> Tell();
    void NoteTold();
    /// Closes what speaks of it: there is nothing to tell any more.
    void Withdraw();
    /// For what is about to be told. It takes the place of what was.
    engine::Lifetime& BeginNews();

    /// Whether `next` has to wait until this one's outcome is known: it may be the same once more, or change the
    /// holdings that are to tell the outcome.
    bool IsInTheWayOf(const Note& next) const;
    bool IsGift() const;
    bool IsInStore(const std::string& productId) const {
        return note_.road == Road::Store && note_.payment.ProductId == productId;
    }

    engine::Callback<engine::Task<std::optional<bool>>()> isDelivered;  // for goods that the wallet doesn't show

private:
    enum class Stage { Paying, Asking, LetGo };

    void Save() const;
    engine::Task<> AnswerWhenSeen();
    void Show();

    Note note_;
    Stage stage_ = Stage::LetGo;
    std::optional<engine::Task<SaleOutcome>> check_;
    engine::Lifetime news_{this};
    engine::Ref<ui::Popup_Message> message_;
};

}  // namespace shop::payment

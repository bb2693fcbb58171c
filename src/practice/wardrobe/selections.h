#pragma once
#include "engine/kernel/record.h"
#include "practice/wardrobe/holdings.h"

namespace practice {

/// What a player has put in use: one decorative item of each sort, and a table item for each day of a match. A
/// selection ends with the loan of its item. Use it within one request.
class Selections {
public:
    Selections(Server& server, std::int64_t player);

    /// The player's entries of a kind, each with its "selections". A default item is selected while no other is.
    Json ItemsOf(HoldingKind kind) const;
    /// `entry` is one of a request's "data". These throw a Refusal.
    void Select(HoldingKind kind, const Json& entry);
    void Deselect(const Json& entry);
    /// In the form of "wears" in players.json.
    Json Worn() const;

private:
    struct Selection {
        int Id = 0;
        int Item = 0;
        std::string Place;  // "chair", "frame" and so on, or "table"
        int Day = 0;        // on the table
        FIELDS(Id, Item, Place, Day)
        bool IsAtPlaceOf(const Selection& other) const { return Place == other.Place && Day == other.Day; }
    };
    const Json& CurrencyOf(int item) const;            // null when the player doesn't hold it
    bool IsCovered(const Selection& selection) const;  // by a lent item
    Json SelectionsOf(const Json& currency) const;
    void Save();

    Server& server_;
    std::int64_t player_;
    Json held_;
    std::vector<Selection> selections_;
    int lastId_ = 0;
};

inline Json WornBy(Server& server, std::int64_t player) { return Selections(server, player).Worn(); }

}  // namespace practice

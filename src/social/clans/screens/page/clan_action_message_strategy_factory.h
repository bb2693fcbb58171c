#pragma once
#include "social/clans/model/entities.h"

namespace social::clans {

struct ClanActionMessageDTO {
    std::string message;
    std::string icon;  // of the game's art
};

/// Tells one kind of action in a sentence. Its text is "clans.history." and its name, where {0} is the actor, {1} the
/// days of an extension and {2} the other person.
struct ClanActionMessageStrategy {
    ClanActionKind kind;
    const char* name;
    const char* icon;

    ClanActionMessageDTO CreateMessage(const ClanAction& action) const;
};

/// The sentences of the clan's history, which its chat shows too:
///
///     ClanActionMessageStrategyFactory::GetStrategy(action).CreateMessage(action).message
struct ClanActionMessageStrategyFactory {
    /// Throws std::invalid_argument for a kind that has no sentence.
    static const ClanActionMessageStrategy& GetStrategy(const ClanAction& action);
};

}  // namespace social::clans

#pragma once
#include "social/clans/actions/clan_actor.h"

// The three actors that need the clan's tag fail with TagIDIsEmptyError when there is none.
namespace social::clans {

class ClanTagSubmitter final : public ClanActor {
public:
    ClanTagSubmitter() : ClanActor(ClanActionKind::SubmitClanTagAction) {}
    /// Fails with IncorrectTagCharacterCountError unless the name has two or three letters.
    void SubmitTag(std::string tagName) { DoPermittedAction(std::move(tagName)).Forget(); }

private:
    engine::Task<> DoPermittedAction(std::string tagName);
};

class ClanTagExtender final : public ClanActor {
public:
    ClanTagExtender() : ClanActor(ClanActionKind::ExtendClanTagAction) {}
    /// The duration moves the tag on the device; the server adds that of its own extension.
    void ExtendTag(TimeSpan duration) { DoPermittedAction(duration).Forget(); }

private:
    engine::Task<> DoPermittedAction(TimeSpan duration);
};

/// Takes an expired tag back. The server charges the price, and the new expiration time comes with the next load.
class ClanTagRenewer final : public ClanActor {
public:
    ClanTagRenewer() : ClanActor(ClanActionKind::RenewClanTagAction) {}
    void RenewTag() { DoPermittedAction().Forget(); }

private:
    engine::Task<> DoPermittedAction();
};

class ClanTagRelinquisher final : public ClanActor {
public:
    ClanTagRelinquisher() : ClanActor(ClanActionKind::RelinquishClanTagAction) {}
    void RelinquishTag() { DoPermittedAction().Forget(); }

private:
    engine::Task<> DoPermittedAction();
};

}  // namespace social::clans

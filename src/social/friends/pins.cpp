/*
 * Writes the three lists of pins into one draft while the account is leaving, and puts them back
 * into the data, ending the draft, once the game is loaded and ready.
 */
#include "social/friends/pins.h"

#include "foundation/data/data_manager.h"
#include "foundation/data/drafts.h"
#include "foundation/services/game_events.h"

namespace social {

using namespace foundation;

namespace {

constexpr const char* kPins = "pins";

struct Pins {
    std::vector<int> friends, groups, chats;
    FIELDS(friends, groups, chats)
};

void KeepPins() {
    KeepDraft(kPins, engine::ToJson(Pins{Data<PinnedPlayer>(), Data<PinnedGroup>(), Data<PinnedChatRoom>()}));
}

void RestorePins() {
    // Without a draft the pins in the data stay as they are.
    if (FindDraft(kPins).IsNull()) return;
    const Pins pins = DraftOf<Pins>(kPins);
    ReplaceData<PinnedPlayer>(pins.friends);
    ReplaceData<PinnedGroup>(pins.groups);
    ReplaceData<PinnedChatRoom>(pins.chats);
    EndDraft(kPins);
}

}  // namespace

PinKeeper::PinKeeper() {
    Listen<AccountIsLeaving>(this, KeepPins);
    Listen<GameIsLoadedAndReady>(this, RestorePins);
}

}  // namespace social

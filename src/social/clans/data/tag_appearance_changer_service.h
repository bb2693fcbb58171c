#pragma once
#include "account/user/own_clan_tag.h"

namespace social::clans {

/// Shows the clan's tag on the player's own profile, and hides it from others on request.
class TagAppearanceChangerService final : public engine::Object, public account::OwnClanTagPort {
public:
    TagAppearanceChangerService();
    void RequestTag() override;
    engine::Task<bool> ChangeAppearanceStatus(bool isTagHidden) override;
};

}  // namespace social::clans

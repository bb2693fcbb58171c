#pragma once
#include "engine/kernel/task.h"
#include "engine/view/graphics.h"
#include "social/clans/model/records.h"

namespace social::clans {

/// Shows one thing about a clan, such as its name. A screen's template holds those that it wants.
class ClanPresenter : public engine::Component {
public:
    /// False when there is nothing to show of this clan.
    virtual bool Present(const ClanData& clan) = 0;
};

/// Shows the clan in all presenters at and below a node, and hides those that have nothing to show.
void PresentClan(engine::Node& view, const ClanData& clan);
/// The same for the player's clan, whose tag doesn't show while it is only held for it.
void PresentOwnClan(engine::Node& view, const ClanMainData& own);

class ClanAvatarPresenter final : public ClanPresenter {
public:
    static const engine::TypeOf<ClanAvatarPresenter> type;
    bool Present(const ClanData& clan) override;
    /// Shows a shield until the picture has arrived, and when there is none.
    void Setup(const ClanCosmeticsData& cosmetics);

private:
    engine::Task<> LoadPicture(std::string url, engine::Lifetime& load);

    engine::Ref<engine::Image> image;
    engine::Ref<engine::Node> avatarLoadingPresentation;
    std::string shownUrl_;
    engine::Lifetime load_{this};
};

struct ClanMemberAdditionPolicyRepository {
    /// In the order in which they are offered.
    static constexpr std::array kPolicies{ClanMemberAdditionPolicy::AddEveryonePolicy,
                                          ClanMemberAdditionPolicy::CloseToJoinPolicy,
                                          ClanMemberAdditionPolicy::RequestOnlyPolicy};
    static std::string GetPolicyNameKey(ClanMemberAdditionPolicy policy);
    static engine::Sprite GetPolicySprite(ClanMemberAdditionPolicy policy);
};

}  // namespace social::clans

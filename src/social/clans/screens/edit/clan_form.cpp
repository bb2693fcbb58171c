/*
 * Builds the choice of avatar and policy and keeps it in step with the clan without undoing what
 * the player has picked. The first Setup creates the entries; each Setup then passes the new
 * values to the two Follow methods. These compare the current choice with the value of the
 * previous Setup to see whether the player has changed it.
 */
#include "social/clans/screens/edit/clan_form.h"

#include "engine/kernel/template.h"
#include "social/clans/model/containers.h"
#include "social/clans/screens/common/clan_presenters.h"

using namespace engine;

namespace social::clans {

using Policies = ClanMemberAdditionPolicyRepository;

const TypeOf<ClanAvatarChoosingPresentation> ClanAvatarChoosingPresentation::type{
    "Features.Clan.ClanAvatarChoosingPresentation", {}};

void ClanAvatarChoosingPresentation::Setup(const ClanAvatarAsset& avatar, ToggleGroup& group) {
    avatar_ = avatar;
    GetNode().name = "Avatar " + std::to_string(avatar.id);
    GetNode().FindBelow<ClanAvatarPresenter>()->Setup({{avatar}});
    // The shared group ties the toggles together as alternatives.
    Choice().group = &group;
}

const TypeOf<ClanForm> ClanForm::type{
    "Features.Clan.ClanForm",
    {Field("avatarsContainer", &ClanForm::avatarsContainer), Field("policyDropdown", &ClanForm::policyDropdown)}};

void ClanForm::Setup(int avatarId, ClanMemberAdditionPolicy policy) {
    // Empty only before the first Setup, as FollowPolicy fills it. This keeps the entries from
    // being built twice.
    if (!lastPolicy_) {
        SetupAvatars();
        SetupPolicies();
    }
    FollowAvatar(avatarId);
    FollowPolicy(policy);
}

void ClanForm::SetupAvatars() {
    for (const ClanAvatarAsset& avatar : foundation::ServiceLocator::Find<ClanAssetManager>().GetInitialAssets()) {
        Node& node = Templates::Build("Clan_Avatar_Choice", avatarsContainer->GetNode());
        auto* choice = node.Find<ClanAvatarChoosingPresentation>();
        choice->Setup(avatar, *avatarsContainer);
        choices_.push_back(choice);
    }
}

void ClanForm::SetupPolicies() {
    std::vector<DropDown::Option> options;
    // Options take the order of kPolicies, which lets an option's position stand for its policy in
    // FollowPolicy and ChosenPolicy.
    for (const auto policy : Policies::kPolicies)
        options.push_back({.key = Policies::GetPolicyNameKey(policy)});
    policyDropdown->SetOptions(std::move(options));
}

void ClanForm::FollowAvatar(int id) {
    if (choices_.empty()) return;
    const auto found = std::ranges::find(choices_, id, [](const auto& choice) { return choice->Avatar().id; });
    // An id that no avatar has, such as NoEquippedAvatarID, falls back to the first one.
    const auto& choice = found == choices_.end() ? choices_.front() : *found;
    const auto last = std::exchange(lastAvatar_, choice->Avatar().id);
    // Say the last Setup gave 3 and now 5 comes. If 3 is still chosen, 5 replaces it; if the
    // player has picked 4, it stays, and 5 is merely remembered for next time.
    if (!last || ChosenAvatar()->id == *last) choice->Choice().Set(true);
}

void ClanForm::FollowPolicy(ClanMemberAdditionPolicy policy) {
    const auto last = std::exchange(lastPolicy_, policy);
    if (!last || ChosenPolicy() == *last)
        policyDropdown->Set(int(std::ranges::find(Policies::kPolicies, policy) - Policies::kPolicies.begin()));
}

std::optional<ClanAvatarAsset> ClanForm::ChosenAvatar() const {
    for (const auto& choice : choices_)
        if (choice->Choice().On()) return choice->Avatar();
    return std::nullopt;
}

ClanMemberAdditionPolicy ClanForm::ChosenPolicy() const {
    // With at, a position outside the list throws instead of reading past its end.
    return Policies::kPolicies.at(std::size_t(policyDropdown->Value()));
}

}  // namespace social::clans

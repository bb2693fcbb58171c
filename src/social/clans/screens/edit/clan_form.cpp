#include "social/clans/screens/edit/clan_form.h"

#include "engine/kernel/template.h"
#include "social/clans/model/containers.h"
#include "social/clans/screens/common/clan_presenters.h"

using namespace engine;

namespace social::clans {

using Policies = ClanMemberAdditionPolicyRepository;

const TypeOf<ClanForm> ClanForm::type{
    "Features.Clan.ClanForm",
    {Field("avatarsContainer", &ClanForm::avatarsContainer), Field("policyDropdown", &ClanForm::policyDropdown)}};

void ClanForm::Setup(int avatarId, ClanMemberAdditionPolicy policy) {
    SetupAvatars(avatarId);
    SetupPolicies(policy);
}

void ClanForm::SetupAvatars(int chosenId) {
    for (const ClanAvatarAsset& avatar : foundation::ServiceLocator::Find<ClanAssetManager>().GetInitialAssets()) {
        Node& choice = Templates::Build("Clan_Avatar_Choice", avatarsContainer->GetNode());
        choice.name = "Avatar " + std::to_string(avatar.id);
        choice.FindBelow<ClanAvatarPresenter>()->Setup({{avatar}});
        Toggle& toggle = *choice.Find<Toggle>();
        toggle.group = avatarsContainer;
        if (choices_.empty() || avatar.id == chosenId) toggle.Set(true);
        choices_.push_back({&toggle, avatar});
    }
}

void ClanForm::SetupPolicies(ClanMemberAdditionPolicy chosen) {
    std::vector<DropDown::Option> options;
    for (const auto policy : Policies::kPolicies)
        options.push_back({.key = Policies::GetPolicyNameKey(policy)});
    policyDropdown->SetOptions(std::move(options));
    policyDropdown->Set(int(std::ranges::find(Policies::kPolicies, chosen) - Policies::kPolicies.begin()));
}

std::optional<ClanAvatarAsset> ClanForm::ChosenAvatar() const {
    for (const AvatarChoice& choice : choices_)
        if (choice.toggle->On()) return choice.avatar;
    return std::nullopt;
}

ClanMemberAdditionPolicy ClanForm::ChosenPolicy() const {
    return Policies::kPolicies.at(std::size_t(policyDropdown->Value()));
}

}  // namespace social::clans

#include "hosted/wire/records.h"

namespace hosted {

namespace {

using match::RoleType;

constexpr std::pair<RoleList, RoleType> kRoleTypes[] = {
    {RoleList::Mayor, RoleType::MayorRoleType},
    {RoleList::NormalVavuz, RoleType::NormalVavuzRoleType},
    {RoleList::DrLecter, RoleType::DoctorLecterRoleType},
    {RoleList::Godfather, RoleType::GodFatherRoleType},
    {RoleList::DieHard, RoleType::DieHardRoleType},
    {RoleList::NormalCitizen, RoleType::CitizenRoleType},
    {RoleList::Doctor, RoleType::DoctorRoleType},
    {RoleList::Detective, RoleType::DetectiveRoleType},
    {RoleList::Professional, RoleType::ProfessionalRoleType},
    {RoleList::Psychiatrist, RoleType::PsychiatristRoleType},
    {RoleList::God, RoleType::GameMasterRoleType},
};

}  // namespace

RoleType ToRoleType(RoleList role) {
    for (auto [listed, type] : kRoleTypes)
        if (listed == role) return type;
    return RoleType::None;
}

std::vector<RoleType> ToRoleTypes(const std::vector<RoleList>& roles) {
    std::vector<RoleType> types;
    std::ranges::transform(roles, std::back_inserter(types), ToRoleType);
    return types;
}

RoleList ToRoleList(RoleType role) {
    for (auto [listed, type] : kRoleTypes)
        if (type == role) return listed;
    return RoleList::Default;
}

match::LastMoveCardType ToCardType(LastMove card) {
    using enum match::LastMoveCardType;
    switch (card) {
    case LastMove::Vertigo: return VertigoType;
    case LastMove::GreenPath: return GreenPathType;
    case LastMove::RedCarpet: return RedCarpetType;
    case LastMove::BeautifulMind: return BeautifulMindType;
    case LastMove::FinalShot: return FinalShotType;
    case LastMove::Insomnia: return InsomniaType;
    default: return None;
    }
}

}  // namespace hosted

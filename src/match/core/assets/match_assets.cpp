#include "match/core/assets/match_assets.h"

using namespace engine;

namespace match {
namespace {

void Read(const Json& from, PhaseAnnouncerAsset& to) {
    to.sprite = {from, "sprite"};
    to.skeletonDataAsset = SkeletonIn(from);
    to.spineAnimation = from.Get("animation", "");
    to.duration = from.Get("seconds", 0.0);
}
void Read(const Json& from, GameplayPopupAsset& to) {
    to.moderatorExpression = SkeletonData::Named("narrator");
    to.moderatorAnimation = from.Get("animation", "idle");
    to.abilityImage = {from, "sprite"};
    for (auto& button : from["buttons"].Items())
        to.buttons.push_back(EnumValue<ButtonAssetIdentifier>(button.String()).value());
}
void Read(const Json& from, RoleConfigAsset& to) {
    to.roleSide = EnumValue<WinnerSide>(from["side"].String()).value();
    to.roleIcon = {from, "icon"};
    to.roleTexture = {from, "card"};
}
void Read(const Json& from, LastMoveCardAsset& to) {
    to.icon = {from, "icon"};
    to.texture = {from, "card"};
}
void Read(const Json& from, RevealedRoleCosmeticAsset& to) {
    to.boarder = SpriteIn(from, "sprite");
    to.boarder.left = to.boarder.right = to.boarder.Size().y / 2;
    to.emblem = {from, "emblem"};
    to.color = Color::Parse(from["color"].String());
}
void Read(const Json& from, GameResultAsset& to) {
    to.resultTitleSprite = {from, "title"};
    to.resultFrameSprite = {from, "frame"};
}
void Read(const Json& from, SeatMarkAsset& to) {
    to.skeletonDataAsset = SkeletonIn(from);
    to.spineAnimation = from["animation"].String();
}

template <class Asset, class Key> const Asset& Find(Key key, Key Asset::* id = nullptr) {
    static std::map<Key, Asset> known;
    auto found = known.find(key);
    if (found == known.end()) {
        Asset asset;
        Read(AssetTable::Entry(key), asset);
        if (id) asset.*id = key;
        found = known.emplace(key, std::move(asset)).first;
    }
    return found->second;
}

RoleType Neighbour(RoleType current, std::ptrdiff_t step) {
    const auto& roles = AssetTable::Group("RoleType").Members();
    const auto count = std::ptrdiff_t(roles.size());
    const auto at = std::ranges::find(roles, EnumName(current), &std::pair<std::string, Json>::first) - roles.begin();
    return EnumValue<RoleType>(roles[std::size_t(at == count ? 0 : (at + step + count) % count)].first).value();
}

}  // namespace

const PhaseAnnouncerAsset& GetAsset(PhaseAnnouncerAssetUniqueIdentifiers id) {
    return Find(id, &PhaseAnnouncerAsset::id);
}
const GameplayPopupAsset& GetAsset(GameplayPopupIdentifier id) {
    return Find(id, &GameplayPopupAsset::popupIdentifier);
}
const RoleConfigAsset& GetAsset(RoleType role) { return Find(role, &RoleConfigAsset::role); }
const LastMoveCardAsset& GetAsset(LastMoveCardType card) { return Find(card, &LastMoveCardAsset::card); }
const RevealedRoleCosmeticAsset& GetAsset(WinnerSide side) { return Find<RevealedRoleCosmeticAsset>(side); }
const GameResultAsset& GetAsset(GameResultAssetUniqueId id) { return Find<GameResultAsset>(id); }
const SeatMarkAsset& GetAsset(PlayerSelectorAssetIdentifier id) { return Find<SeatMarkAsset>(id); }
const SeatMarkAsset& GetAsset(PlayerHighLightAssetIdentifier id) { return Find<SeatMarkAsset>(id); }

std::string GameplayPopupAsset::Text(const std::string& part) const {
    return Texts::Get("GameplayPopupIdentifier." + EnumName(popupIdentifier) + "." + part);
}
std::string RoleConfigAsset::RoleDescription() const { return Texts::Get("RoleDescription." + EnumName(role)); }

RoleType GetNextRoleConfigType(RoleType current) { return Neighbour(current, 1); }
RoleType GetPreviousRoleConfigType(RoleType current) { return Neighbour(current, -1); }

}  // namespace match

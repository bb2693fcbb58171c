#include "assets/kinds/avatar_asset_service.h"

#include "engine/kernel/resources.h"

namespace assets {
namespace {

constexpr const char* kIcon = "avatar_icon_";
constexpr const char* kFullBody = "avatar_fullbody_";

/// By a word in a text, or in the file name of a link.
std::optional<Gender> ReadGender(const std::string& name) {
    std::string file = name.substr(0, name.find_first_of("?#")), word;
    file = file.substr(file.find_last_of("/\\") + 1) + ' ';
    for (char c : file) {
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
        if (c >= 'a' && c <= 'z') {
            word += c;
            continue;
        }
        if (word == "female" || word == "woman" || word == "women") return Gender::Woman;
        if (word == "male" || word == "man" || word == "men") return Gender::Man;
        word.clear();
    }
    return std::nullopt;
}

}  // namespace

std::string AvatarAssetService::Key(const std::string& avatarId, AvatarPart part) {
    return avatarId.empty() ? "" : (part == AvatarPart::Icon ? kIcon : kFullBody) + avatarId;
}

engine::Sprite AvatarAssetService::BuiltInIcon(const std::string& avatarId) {
    const bool isNumber = !avatarId.empty() && avatarId.find_first_not_of("0123456789") == avatarId.npos;
    if (!isNumber || engine::Resources::Find("art/avatar_" + avatarId + ".png").empty()) return {};
    return engine::Sprite::Named("avatar_" + avatarId);
}

CosmeticVisual AvatarAssetService::BuiltIn(const std::string& key) const {
    return {
        .Id = key,
        .Sprite = key.starts_with(kIcon) ? BuiltInIcon(key.substr(std::string_view(kIcon).size())) : engine::Sprite()};
}

bool AvatarAssetService::ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) {
    auto body = CosmeticCatalogJson::ReadContent(item, id);
    OnlineAssetEntry icon{
        .Url = CosmeticCatalogJson::Clean(item["icon"]), .Version = body.Version, .Kind = OnlineContentKind::Picture};
    genders_.erase(id);
    for (auto& name : {CosmeticCatalogJson::Clean(item["gender"]), icon.Url, body.Url})
        if (auto gender = ReadGender(name); gender && !genders_.contains(id)) genders_[id] = *gender;
    const bool any = !icon.Url.empty() || !body.Url.empty();
    to[Key(id, AvatarPart::Icon)] = std::move(icon);
    to[Key(id, AvatarPart::FullBody)] = std::move(body);
    return any;
}

std::optional<Gender> AvatarAssetService::CatalogGender(const std::string& avatarId) const {
    auto found = genders_.find(avatarId);
    return found == genders_.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace assets

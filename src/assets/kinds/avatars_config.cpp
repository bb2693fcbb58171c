/*
 * Builds one avatar entry from a catalogue item. The shared reader supplies the full-body link and
 * its version, the icon takes the same version, and the gender comes last because it may have to
 * be read out of both links.
 */
#include "assets/kinds/avatars_config.h"

#include "engine/kernel/strings.h"

namespace assets {
namespace {

struct AvatarGenderParser {
    /// By the first telling word in the names, of which links count by their file name.
    static std::optional<Gender> Parse(std::initializer_list<std::string> names) {
        for (auto& name : names) {
            std::string file = engine::Lower(WithoutQuery(name));
            // Without a slash find_last_of gives npos, and npos + 1 wraps to 0, so a plain
            // "Female" stays whole.
            file = file.substr(file.find_last_of("/\\") + 1);
            std::ranges::replace_if(file, [](char c) { return c < 'a' || c > 'z'; }, ' ');
            // Whole words are compared, so "female" never counts as "male"; "avatar_woman2.png"
            // splits at "_", "2" and "." and gives Woman.
            for (auto& word : engine::Split(file, ' ')) {
                if (word == "female" || word == "woman" || word == "women") return Gender::Woman;
                if (word == "male" || word == "man" || word == "men") return Gender::Man;
            }
        }
        return std::nullopt;
    }
};

}  // namespace

AvatarRemoteEntry AvatarsConfig::Read(const engine::Json& item, const std::string& id) {
    AvatarRemoteEntry avatar{.FullBody = CosmeticCatalogJson::ReadContent(item, id, "AvatarsConfig")};
    avatar.Icon = {.Url = CosmeticCatalogJson::Clean(item["icon"]),
                   .Version = avatar.FullBody.Version,
                   .Kind = OnlineContentKind::Picture};
    avatar.Gender = AvatarGenderParser::Parse({item.Get("gender", ""), avatar.Icon.Url, avatar.FullBody.Url});
    return avatar;
}

}  // namespace assets

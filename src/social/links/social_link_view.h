#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "net/http/main_server_request.h"

namespace social {

/// The first item of a reward.
struct SocialLinkReward {
    std::string currency;  // in lower case; empty when there is no item
    int amount = 0;

    static SocialLinkReward Read(const engine::Json& package);
};

struct SocialMediaLinkData {
    int id = 0;
    std::string name;  // in lower case
    std::string url;
    SocialLinkReward reward;
    bool alreadyClaimed = false;
};

/// Links whose reward is neither coins nor gems are left out.
struct SocialMediaLinksResponse {
    std::vector<SocialMediaLinkData> links;
    FIELDS()
    void AfterRead(const engine::Json& from);
};

struct SocialMediaLinksRequest : net::Request<SocialMediaLinksResponse> {
    SocialMediaLinksRequest() : Request(GET, "/api/media_link/") {}
};

struct SocialMediaLinksRewardRequest : net::Request<engine::Json> {
    explicit SocialMediaLinksRewardRequest(int id) : Request(GET, Path("/api/media_link/{}/reward", id)) {}
};

/// One of the game's channels. A tap opens it, and its reward is claimed when the player is back.
class SocialLinkView final : public engine::Component {
public:
    static const engine::TypeOf<SocialLinkView> type;

    SocialLinkView& Setup(const SocialMediaLinkData& link);

private:
    engine::Task<> Visit();
    engine::Task<> ClaimSocialRewardOneOff();
    void SetClaimed(bool claimed);

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> icon, rewardIcon;
    engine::Ref<engine::Label> amount, message, linkText;
    engine::Ref<engine::Node> done, reward;
    double updateUIAfterOnFocusTime = 1, beforeURLActionTime = 0.2;

    SocialMediaLinkData link_;
    std::optional<engine::Task<>> visit_;
    bool hasFocus_ = true;  // the game's window
};

}  // namespace social

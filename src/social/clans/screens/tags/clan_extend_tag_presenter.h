#pragma once
#include "social/clans/model/records.h"
#include "social/clans/screens/common/clan_controls.h"

namespace social::clans {

struct ClanExtendTagTextPresentationData {
    std::string text;
    int color;
};

/// What the extend tab shows, and what its button does.
struct ClanExtendTagPresentationDTO {
    std::string tagName;
    TimeSpan tagExtensionDuration;
    std::optional<Cost> cost;
    ClanExtendTagTextPresentationData expirationTimeTitle, expirationTimeMessage;
    const char* buttonKey;
    void (*extendTagAction)(TimeSpan duration);
};

/// Extends the tag while it is valid, and renews it in the penalty time.
struct ClanExtendTagPresenter {
    static ClanExtendTagPresentationDTO GetPresentationDTO(const ExtendTagData& data);

private:
    static void ExtendTag(TimeSpan duration);
    static void RenewTag();
};

class ExtendTagPresentation final : public engine::Component {
public:
    static const engine::TypeOf<ExtendTagPresentation> type;

    void Setup(const ClanExtendTagPresentationDTO& tab);

private:
    static void Write(engine::Label& label, const ClanExtendTagTextPresentationData& data);
    void OnClickInfo();

    engine::Ref<engine::Label> tagName;
    engine::Ref<engine::Label> expirationTimeTitle;
    engine::Ref<engine::Label> expirationTimeMessage;
    engine::Ref<engine::Label> extenstionTime;
    engine::Ref<PurchaseButtonPresentation> extendTagButton;
};

}  // namespace social::clans

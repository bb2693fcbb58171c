#pragma once
#include "engine/view/graphics.h"
#include "social/clans/model/records.h"

namespace social::clans {

/// What is said of a tag that needs attention.
struct ClanTagStateSectionPresentationDTO {
    const char* messageKey;
    std::string time;
    const char* buttonKey;
};

class ClanTagStateSectionPresentation final : public engine::Component {
public:
    static const engine::TypeOf<ClanTagStateSectionPresentation> type;
    void Setup(const ClanTagStateSectionPresentationDTO& warning);

private:
    engine::Ref<engine::Label> tagStateMessage;
    engine::Ref<engine::Label> tagStateTime;
    engine::Ref<engine::Label> buttonText;
};

/// Warns of a tag that is about to expire or can still be won back. Without a tag it takes no room.
class ClanTagStateSectionPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanTagStateSectionPresenter> type;

    void Setup(TagState state, const std::optional<ClanTagData>& tag);

private:
    engine::Ref<engine::Node> activeTagSection;
    engine::Ref<ClanTagStateSectionPresentation> tagStateSectionPresentation;
};

}  // namespace social::clans

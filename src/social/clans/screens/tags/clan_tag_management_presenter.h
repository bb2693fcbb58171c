#pragma once
#include "engine/kernel/type.h"
#include "social/clans/model/records.h"

namespace social::clans {

/// Opens the tag management popup, and shows the outcome of every tag action, whichever screen has started it.
class ClanTagManagementPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanTagManagementPresenter> type;
    void OnCreate() override;
    void SetTagState(TagState tagState) { tagState_ = tagState; }
    void Setup();

private:
    template <class Data> void OpenPopup(const Data& data);

    TagState tagState_ = TagState::NoneTag;
    bool isAwaitingData_ = false;  // other screens use the same setupers
};

}  // namespace social::clans

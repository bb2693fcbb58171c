#pragma once
#include "engine/kernel/node.h"
#include "social/clans/model/records.h"

namespace social::clans {

/// Opens a popup with a released tag and its price.
class SubmitPresetTagPresenter final : public engine::Component {
public:
    static const engine::TypeOf<SubmitPresetTagPresenter> type;
    void OnCreate() override;
    void Setup(const std::string& tagName);

private:
    void PropagateData(const SubmitTagData& data);

    std::string tagName_;
};

}  // namespace social::clans

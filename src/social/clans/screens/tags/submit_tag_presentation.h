#pragma once
#include "engine/view/toggle.h"
#include "social/clans/model/records.h"
#include "social/clans/screens/common/clan_controls.h"

namespace social::clans {

/// Buys the tag behind the overlay. ClanTagManagementPresenter shows the outcome.
void SubmitTagBehindOverlay(const std::string& tagName);

/// Shows the typed letters, and a dash for each one that is missing.
class SubmitTagCharacterDashVisualizer final : public engine::Component {
public:
    static const engine::TypeOf<SubmitTagCharacterDashVisualizer> type;
    void OnCreate() override;
    void ForceUpdateDisplay();

private:
    engine::Ref<engine::TextInput> inputField;
    engine::Ref<engine::Label> dashDisplay;
};

/// A length of tags that is on sale.
struct SubmitTagButtonPresentationDTO {
    int characterLimit = 0;
    Cost cost;
};

class SubmitTagTogglePresentation final : public engine::Component {
public:
    static const engine::TypeOf<SubmitTagTogglePresentation> type;
    void Setup(const SubmitTagButtonPresentationDTO& length);
    void RefreshVisualState(bool isSelected);
    engine::Toggle& Choice() const { return *GetNode().Find<engine::Toggle>(); }

private:
    std::vector<engine::Ref<engine::Label>> labels;
};

/// One toggle for each length that is on sale. The chosen one sets the input's limit and the button's price.
class SubmitTagTogglePresenter final : public engine::Component {
public:
    static const engine::TypeOf<SubmitTagTogglePresenter> type;
    /// Call it once. Three letters are chosen at first.
    void Setup(const SubmitTagData& submitTagData);

private:
    void AddToggle(const SubmitTagButtonPresentationDTO& length);
    void Choose(const SubmitTagButtonPresentationDTO& length);

    engine::Ref<engine::ToggleGroup> submitTagToggleGroup;
    engine::Ref<engine::TextInput> targetInputField;
    engine::Ref<SubmitTagCharacterDashVisualizer> dashVisualizer;
    engine::Ref<SubmitTagButtonPresentation> submitTagButtonPresentation;
};

/// Template `Clan_Submit_Tag`: the form of the submit-tag popup and of the tag management's submit tab.
class SubmitTagPresentation final : public engine::Component {
public:
    static const engine::TypeOf<SubmitTagPresentation> type;
    void Setup(const SubmitTagData& submitTagData) { submitTagTogglePresenter->Setup(submitTagData); }

private:
    void SubmitTag();
    void OnClickInfo();

    engine::Ref<engine::TextInput> tagInputField;
    engine::Ref<SubmitTagTogglePresenter> submitTagTogglePresenter;
};

}  // namespace social::clans

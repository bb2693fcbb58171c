#pragma once
#include "hosted/popups/match_popup.h"
#include "ui/popups/moderator.h"

namespace hosted {

/// The narrator's bubble. It types a message, and closes when there has been time to read it.
class Popup_Moderator final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_Moderator> type;

    void Setup(const ui::ModeratorData& data, engine::Callback<void()> onCloseCurrentModerator);
    double GetWriteTime(double plus = 0) const;
    void OnDisable() override;

private:
    void StartPlayMessage(const std::string& text);
    /// Shows a copy of something on the table, which then flies to its place.
    void Show(const ui::SingleTransform& content);
    void Show(const ui::SingleSprite& content);
    void Show(const ui::GameObjectList& content);

    engine::Ref<engine::Node> imageTransform;
    engine::Ref<engine::Image> mainImage;
    engine::Ref<engine::Label> message;
    engine::Ref<engine::Node> hiddenOriginal_;
    std::size_t messageChangeLength_ = 0;
};

}  // namespace hosted

#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "hosted/wire/records.h"
#include "match/roles/popups/player_portrait.h"
#include "ui/popups/base_popup.h"

namespace hosted {

/// Who sits there in the running match; null for an empty seat, and outside a match.
const PlayerData* SeatedPlayer(int seat);
void ShowPlayer(match::PlayerPortraitView& portrait, const PlayerData* player);

struct PopupsStaticTexts {
    static std::string Get(const std::string& name, const std::string& argument = "");
};

/// The base of the hosted match's popups.
class MatchPopup : public ui::BasePopup {
public:
    static const engine::TypeOf<MatchPopup> type;
    void OnDisable() override;

protected:
    /// Once, a frame after the popup has gone, whoever has closed it.
    void CallWhenGone(engine::Callback<void()> callback) { onGone_ = std::move(callback); }
    /// Closes the popup. False when it has been answered before, as by the first half of a double tap.
    bool CloseWithAnswer();
    void CloseAfter(double seconds, engine::Callback<void()> onClose = {});
    /// For a popup that comes unasked or does much: a tap that was meant for the table must not answer it. The buttons
    /// at its bottom work after `secondsToWait`, the back key never. It ends with the match: over the way to the result
    /// it would do nothing.
    void HoldButtonsBack();

private:
    void SetButtonsInteractable(bool interactable);

    double secondsToWait = 1;
    engine::Callback<void()> onGone_;
    bool isAnswered_ = false;
};

}  // namespace hosted

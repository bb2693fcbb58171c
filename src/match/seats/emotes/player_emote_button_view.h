#pragma once
#include "engine/view/button.h"
#include "match/core/views/vorn_view.h"
#include "match/seats/emotes/emote_asset.h"

namespace match {

/// Beside a seat: it shows the last emote that hit the player, and opens the emote menu. Show and Hide only switch its
/// taps on and off.
class PlayerEmoteButtonView : public VornView {
public:
    static const engine::TypeOf<PlayerEmoteButtonView> type;
    static constexpr int layer = 18;

    void SetIconAsset(const EmoteAsset& asset);
    void SetButtonAction(engine::Callback<void()> action);
    /// For who never throws one: nothing shows before the first hit.
    void WaitForHit() { GetNode().SetActive(false); }
    /// It stays off in a restricted build.
    virtual void Show();
    void Hide() { button->interactable = false; }
    void ResetView() override { Hide(); }

protected:
    virtual double IconScale() const { return 3; }
    engine::Ref<engine::Button> button;

private:
    engine::Ref<EmoteIcon> icon;
};

/// The form with a smaller icon, which ignores the restriction.
class PlayerEmoteButtonVornViewNew final : public PlayerEmoteButtonView {
public:
    static const engine::TypeOf<PlayerEmoteButtonVornViewNew> type;
    void Show() override { button->interactable = true; }

private:
    double IconScale() const override { return 2; }
};

}  // namespace match

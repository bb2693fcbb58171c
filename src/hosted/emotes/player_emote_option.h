#pragma once
#include "hosted/screen/seats/player_info_presenter.h"
#include "match/core/views/popup_view.h"
#include "match/seats/emotes/player_emote_button_view.h"

namespace hosted {

/// The button beside a seat that opens the emotes to throw at its player, and shows the last one that hit.
class PlayerEmoteOption final : public engine::Component, public IPlayerEmoteOption {
public:
    /// It starts switched off. Its bubble opens below `popups`.
    static void AddTo(PlayerInfoPresenter& seat, engine::Node& popups);

    void SetEmoteEnabled(bool enabled) override;
    void ChangeIcon(const std::string& emoteName) override;
    void OpenSelectEmotePopup();

private:
    /// Sends it, if the player can still afford it. It is paid for when it flies.
    void RequestToSendEmote(const std::string& emoteName);

    engine::Ref<match::PlayerEmoteButtonView> view_;
    engine::Ref<PlayerInfoPresenter> seat_;
    engine::Ref<engine::Node> popups_;
    engine::Ref<match::PopupView> bubble_;
};

/// Lets emotes fly over the table. How each looks and moves is in the catalogue of assets::EmoteAssetService.
struct EmoteMotionPresenter {
    /// An unknown emote shows nothing.
    static void SendEmote(const PlayerInfoPresenter& sender, PlayerInfoPresenter& receiver,
                          const std::string& emoteName, engine::Node& layer);
};

}  // namespace hosted

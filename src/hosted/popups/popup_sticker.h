#pragma once
#include "hosted/popups/match_popup.h"

namespace hosted {

/// The player's stickers, the last one sent first, and behind them those that can be had, too.
class Popup_Sticker final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_Sticker> type;

    void Setup(engine::Callback<void(const std::string&)> sendSticker, engine::Callback<void()> closeStickerPopup);
    void OnSendSticker(const std::string& uniqueId);
    /// Makes room for more rows.
    void OnExtendPopup();

private:
    engine::Ref<engine::Node> content, stickerContainer, extendButton, noStickers;
    engine::Callback<void(const std::string&)> sendSticker_;
    engine::Callback<void()> closeStickerPopup_;
};

}  // namespace hosted

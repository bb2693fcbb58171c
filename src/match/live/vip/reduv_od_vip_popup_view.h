#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "match/core/views/popup_view.h"

namespace match {

struct ReduvOdVipPopupViewModel {
    std::string TitleText, BodyText;
    int Cost = 0;
    std::string CurrencyName;
    engine::Callback<void()> OnConfirmClicked;
};

/// Asks whether to pay for making the match VIP.
class ReduvOdVipPopupView final : public PopupView {
public:
    static const engine::TypeOf<ReduvOdVipPopupView> type;

    void Setup(const ReduvOdVipPopupViewModel& model);
    /// While the request is on its way, a spinner shows and the button is off.
    void SetProcessing(bool processing);
    void CloseImmediate() { GetNode().Destroy(); }

private:
    engine::Ref<engine::Label> titleText, bodyText, costText;
    engine::Ref<engine::Image> currencyIcon;
    engine::Ref<engine::Button> confirmButton;
    engine::Ref<engine::Node> processingSpinner;
};

}  // namespace match

#pragma once
#include "engine/view/toggle.h"
#include "matchside/tv/older/setup_reduv_od_item_component.h"
#include "ui/facades/identifiers.h"
#include "ui/popups/base_popup.h"

namespace matchside {

/// One section of the older list, of public or of group matches, with its choice between the top and the newest ones.
/// It pages at the careful pace of a bare `Paginator`, and starts again when it is pulled down.
class CreateTab_ReduvOdService final : public engine::Component {
public:
    static const engine::TypeOf<CreateTab_ReduvOdService> type;
    enum class Order { Top, Recent };

    engine::Event<> failed;

    void OnCreate() override;
    void Show(Order order);

private:
    engine::Task<> LoadFirstPage(engine::Lifetime& request);
    engine::Task<bool> LoadNextPage(std::string page);
    void ShowItems(std::vector<ReduvOdItemDto> items);
    void BindRow(SetupReduvOdItemComponent& row, const ReduvOdItemDto& item, int index, engine::Lifetime& use);
    void RefreshIfPulled();
    reduvOdApiType ApiType() const;

    ui::Identifiers::CreateTab identifier{};
    engine::Ref<ui::ListView> list;
    engine::Ref<engine::Toggle> topBtn, recentBtn;

    engine::Own<ui::PooledList<SetupReduvOdItemComponent, ReduvOdItemDto>> rows_;
    engine::Ref<ui::Paginator> paginator_;
    engine::Lifetime request_{this};
    Order order_ = Order::Top;
    std::string nextPage_;  // its address
};

/// The older live-match list. Only the development console opens it.
class Popup_ReduvOd final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_ReduvOd> type;

    void OnCreate() override;
    void OnStart() override { OnSelectorBar(0); }
    void OnSelectorBar(int index);

private:
    void CloseWithError();

    engine::Ref<engine::Toggle> randomTab, groupTab;
    engine::Ref<CreateTab_ReduvOdService> random, group;
    bool hasFailed_ = false;
};

}  // namespace matchside

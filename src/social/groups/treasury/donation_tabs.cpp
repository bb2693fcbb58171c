// The three panels of the gifts' popup: the catalogue, the history and the ranking of the givers.
#include "account/ranking/leaderboard_single_row_controller.h"
#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/player_name_localization.h"
#include "inventory/wallet/wallet_exception_handler_presenter.h"
#include "net/http/refusal.h"
#include "social/api/social_server_manager.h"
#include "social/groups/group_views.h"
#include "ui/lists/leaderboard_list_view.h"
#include "ui/lists/paged_list.h"
#include "ui/texts/date_time_tool.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using foundation::ServiceLocator;

namespace social::groups {
namespace {

/// It outlives the popup, so that the wallet follows a gift whatever the player does meanwhile.
Task<> BuyActionCall(int groupId, Donation gift) {
    auto& wallet = ServiceLocator::Find<inventory::InventoryWalletContainer>();
    if (!wallet.DoIHaveEnoughCurrency("gem", gift.Amount))
        co_return ServiceLocator::Find<inventory::WalletExceptionHandlerPresenter>().HandleNotEnoughCurrencyException(
            "gem");
    if (!co_await ConfirmGroupPurchase()) co_return;

    const ui::Loading loading(Texts::Get("busy.buying"));
    auto& server = GroupServerManager::Get();
    const auto response = co_await server.BuyGroupDonationItems(groupId, gift.Id);
    if (!response) {
        if (net::IsReasonedRefusal(response)) server.UpdateWallet().Forget();  // it may be spent on another device
        co_return ui::ToastFailure(response);
    }
    GroupStaticTexts::Toast("BuySuccessful");
    server.RetrieveGroup(groupId).Forget();
    // Since the player was let go, the wallet may have been fetched, with the price taken.
    if (response.isLate) co_return server.UpdateWallet().Forget();
    wallet.Withdraw("gem", gift.Amount);
    foundation::Raise(foundation::UserProfileWasUpdated());
}

}  // namespace

class GroupDonationItem final : public Component {
public:
    static const TypeOf<GroupDonationItem> type;

    void Setup(const Donation& gift) {
        gift_ = gift;
        GetNode().name = "Gift_" + std::to_string(gift.Id);
        giftIcon->sprite = GroupPicture(assets::AssetKind::GroupGift, gift.config.image);
        giftName->SetText(gift.Name);
        price->SetText(ui::NumberText(gift.Amount));
    }

private:
    void Press() { BuyActionCall(OpenedGroupId(), gift_).Forget(); }

    Ref<Image> giftIcon;
    Ref<Label> giftName, price;
    Donation gift_;
};

const TypeOf<GroupDonationItem> GroupDonationItem::type{
    "Features.Groups.GroupDonationItem",
    {Field("giftIcon", &GroupDonationItem::giftIcon), Field("giftName", &GroupDonationItem::giftName),
     Field("price", &GroupDonationItem::price), Operation("Press", &GroupDonationItem::Press)}};

class DonationTabControler final : public Component {
public:
    static const TypeOf<DonationTabControler> type;

    void OnStart() override {
        const auto bind = [](GroupDonationItem& tile, const Donation& gift, int, Lifetime&) { tile.Setup(gift); };
        tiles_ =
            ui::MakePooledList<GroupDonationItem, Donation>(*grid, {.rowTemplate = "GroupDonationItem", .bind = bind});
        list->retryClicked.Add(this, [this] { Load().Forget(); });
        Load().Forget();
    }

private:
    Task<> Load() {
        list->SetState(ui::ListState::Loading);
        const auto donations = co_await GroupServerManager::Get().GetDonations();
        if (!donations) co_return list->SetState(ui::ListState::Failed);
        list->SetState(donations->empty() ? ui::ListState::Empty : ui::ListState::Rows);
        tiles_->Show(*donations);
    }

    Ref<ui::ListView> list;
    Ref<Node> grid;
    Own<ui::PooledList<GroupDonationItem, Donation>> tiles_;
};

const TypeOf<DonationTabControler> DonationTabControler::type{
    "Features.Groups.DonationTabControler",
    {Field("list", &DonationTabControler::list), Field("grid", &DonationTabControler::grid)}};

class DonationHistoryItem final : public Component {
public:
    static const TypeOf<DonationHistoryItem> type;

    void Setup(const DonationHistoryModel& entry) {
        const auto when = ui::DateTimeTool::ConvertDateForChatMessage(foundation::ToLocal(entry.CreatedTime));
        GetNode().Find<Panel>()->style = entry.IsForThisPlayer() ? "row.own" : "row";
        assets::AvatarImage::SetAvatarIcon(*avatar, entry.Player.avatar);
        profileName->SetText(foundation::DisplayName(entry.Player.profile_name));
        dateText->SetText(utf8::PersianDigits(when.day));
        clockText->SetText(utf8::PersianDigits(when.time));
        donationIcon->sprite = GroupPicture(assets::AssetKind::GroupGift, entry.Package.config.image);
    }

private:
    Ref<Image> avatar, donationIcon;
    Ref<Label> profileName, dateText, clockText;
};

const TypeOf<DonationHistoryItem> DonationHistoryItem::type{
    "Features.Groups.DonationHistoryItem",
    {Field("avatar", &DonationHistoryItem::avatar), Field("donationIcon", &DonationHistoryItem::donationIcon),
     Field("profileName", &DonationHistoryItem::profileName), Field("dateText", &DonationHistoryItem::dateText),
     Field("clockText", &DonationHistoryItem::clockText)}};

/// Starts from its first page each time it is shown.
class DonationHistory_GroupService final : public Component {
public:
    static const TypeOf<DonationHistory_GroupService> type;

    void OnEnable() override {
        const auto bind = [](DonationHistoryItem& row, const DonationHistoryModel& entry, int, Lifetime&) {
            row.Setup(entry);
        };
        if (!rows_)
            rows_ = ui::MakePagedList<DonationHistoryItem, DonationHistoryModel>(
                *list, {this, &DonationHistory_GroupService::LoadPage},
                {.rowTemplate = "DonationHistoryItem", .bind = bind});
        rows_->Reload();
    }

private:
    Task<ui::PageResult<DonationHistoryModel>> LoadPage(std::string key) {
        co_return ui::PageOf(
            co_await GroupServerManager::Get().GetDonationHistory(OpenedGroupId(), ui::PageNumber(key)));
    }

    Ref<ui::ListView> list;
    Own<ui::PagedList<DonationHistoryItem, DonationHistoryModel>> rows_;
};

const TypeOf<DonationHistory_GroupService> DonationHistory_GroupService::type{
    "Features.Groups.DonationHistory_GroupService", {Field("list", &DonationHistory_GroupService::list)}};

using DonationLeaderboardSingleRowController = account::LeaderboardSingleRowController;

class DonationLeaderboard_GroupService final : public Component {
public:
    static const TypeOf<DonationLeaderboard_GroupService> type;

    void OnCreate() override {
        list->retryClicked.Add(this, [this] { Load(WhileEnabled()).Forget(); });
    }
    void OnEnable() override { Load(WhileEnabled()).Forget(); }

private:
    using Row = DonationLeaderboardSingleRowController;

    Task<> Load(Lifetime&) {
        if (rows_.empty()) list->SetState(ui::ListState::Loading);
        auto members = co_await GroupServerManager::Get().GetDonationLeaderboard(OpenedGroupId());
        if (!members) co_return list->SetState(rows_.empty() ? ui::ListState::Failed : ui::ListState::Rows);
        std::ranges::stable_sort(*members, {}, &GroupMemberLeaderboardDto::Rank);
        using enum ui::LeaderboardListView::Arrival;
        const auto arrival = rows_.empty() ? OneByOne : InPlace;
        rows_.clear();
        for (const auto& member : *members)
            rows_.push_back({.userId = member.User.ID,
                             .rank = member.Rank,
                             .cupAmount = member.XP,
                             .avatarId = member.User.AvatarId,
                             .profileName = member.User.ProfileName,
                             .profileTheme = member.User.ProfileTheme});
        ShowRows(arrival);
    }

    void ShowRows(ui::LeaderboardListView::Arrival arrival) {
        list->SetState(rows_.empty() ? ui::ListState::Empty : ui::ListState::Rows);
        const int own = ui::LeaderboardListView::FindLocalPlayerIndex(rows_, &account::LeaderboardRowData::userId);
        ownRow->GetNode().SetActive(own >= 0);
        if (own >= 0) ownRow->Setup(rows_[std::size_t(own)]);
        auto& view = ui::LeaderboardListView::For(list->Content());
        view.SetPinnedRow(ownRow->GetNode());
        view.SetRows<Row>("Donation_Leaderboard_Row", int(rows_.size()),
                          {this, [this](Row& row, int index) { row.Setup(rows_[std::size_t(index)]); }}, own, arrival);
    }

    Ref<ui::ListView> list;
    Ref<Row> ownRow;
    std::vector<account::LeaderboardRowData> rows_;
};

const TypeOf<DonationLeaderboard_GroupService> DonationLeaderboard_GroupService::type{
    "Features.Groups.DonationLeaderboard_GroupService",
    {Field("list", &DonationLeaderboard_GroupService::list),
     Field("ownRow", &DonationLeaderboard_GroupService::ownRow)}};

void OpenDonations() { foundation::Popups().OpenPopup<Popup_Donation>(); }

}  // namespace social::groups

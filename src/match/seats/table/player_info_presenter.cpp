#include "match/seats/table/player_info_presenter.h"

#include "foundation/settings/feature_switches.h"
#include "match/core/assets/cosmetics.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/item_views.h"
#include "match/seats/widgets/seat_marks.h"

using engine::Task;

namespace match {

std::map<CosmeticItemsType, std::vector<std::map<Direction, std::string>>> ConvertInventoryToCosmetics(const std::vector<InventoryItem>& items) {
    constexpr int kWorn = 4, kTableItem = 5;  // the server's kinds of items
    static const std::map<std::string, CosmeticItemsType> kSlots{
        {"speaker", CosmeticItemsType::SpeakerItem}, {"frame", CosmeticItemsType::AvatarFrameItem}, {"chair", CosmeticItemsType::ChairItem},
        {"hand", CosmeticItemsType::HandItem}, {"grave", CosmeticItemsType::GraveItem}};
    static const std::map<std::string, Direction> kSides{
        {"North", Direction::North}, {"South", Direction::South}, {"West", Direction::West}, {"East", Direction::East}};

    std::map<CosmeticItemsType, std::vector<std::map<Direction, std::string>>> cosmetics;
    for (auto& item : items) {
        const CurrencyData& currency = item.Item.Currency;
        const auto slot = kSlots.find(currency.SecondaryTypeId);
        if (currency.Type != kTableItem && (currency.Type != kWorn || slot == kSlots.end())) continue;

        std::map<Direction, std::string> pictures;
        if (currency.Type == kWorn && currency.Config.size() == kSides.size()) {
            for (auto& [name, side] : kSides) if (auto url = currency.Config.find(name); url != currency.Config.end()) pictures[side] = url->second;
            if (pictures.size() < kSides.size()) continue;
        } else if (auto url = currency.Config.find("None"); url != currency.Config.end()) {
            pictures[Direction::None] = url->second;
        } else {
            continue;
        }
        cosmetics[currency.Type == kTableItem ? CosmeticItemsType::TableItem : slot->second].push_back(std::move(pictures));
    }
    return cosmetics;
}

template <class Start> PlayerInfoPresenter::Seats PlayerInfoPresenter::SeatsOf(const Start& start) {
    Seats seats{.me = start.playerLogicalId};
    for (std::size_t i = 0; i < std::min(start.allPlayerLogicalIds.size(), start.profiles.size()); ++i)
        seats.players.emplace_back(start.allPlayerLogicalIds[i], start.profiles[i]);
    auto place = [&](int id) { return std::ranges::find(seats.players, id, [](auto& player) { return player.first; }); };

    std::optional<std::pair<int, Profile>> master;
    if constexpr (requires { start.gameMasterLogicalId; }) {
        seats.game_master = start.gameMasterLogicalId;
        if (auto found = place(seats.game_master); found != seats.players.end()) {
            master = *found;
            seats.players.erase(found);
        }
    }
    if (auto me = place(seats.me); me != seats.players.end()) std::ranges::rotate(seats.players, me);
    if (master) seats.players.push_back(*master);
    return seats;
}
template PlayerInfoPresenter::Seats PlayerInfoPresenter::SeatsOf(const StartGameSuccessResponseModel&);
template PlayerInfoPresenter::Seats PlayerInfoPresenter::SeatsOf(const GameMasterModeStartGameSuccessResponseModel&);

Task<> PlayerInfoPresenter::Begin(Seats seats) {
    SitDown(seats);
    announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::StartGame).Forget();
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::GameStart).Forget();
    for (auto& [id, profile] : seats.players) seats_->SeatOf(id).rect.scale = {0, 0};
    for (auto& [id, profile] : seats.players) co_await Appear(id);
    if (model_->IsGameMaster()) co_await ShowTableItems();
}

void PlayerInfoPresenter::GoOn(const Seats& seats) {
    SitDown(seats);
    for (auto& [id, profile] : seats.players) Appear(id).Forget();
    if (model_->IsGameMaster()) ShowTableItems().Forget();
}

void PlayerInfoPresenter::SitDown(const Seats& seats) {
    model_->MyLogicalId = seats.me;
    model_->GameMasterId = seats.game_master;
    title_->SetTitle(HeaderTitleTextKey::PreparingGame);
    sounds_->PlayBackGroundSound(SoundTypeAssetUniqueIdentifier::GameplayBGM);
    for (std::size_t seat = 0; seat < seats.players.size(); ++seat) {
        auto& [id, profile] = seats.players[seat];
        if (!seats_->TryGetView<AvatarIconView>(id)) CreateSeat(id, int(seat));
        Fill(id, profile);
    }
}

void PlayerInfoPresenter::CreateSeat(int id, int seat_index) {
    const bool own = !model_->IsSpectator && id == model_->MyLogicalId, master = id == model_->GameMasterId;
    if (!master) {  // first, so that it stands behind
        chairs_->CreatePlayerInfoViewParent(id, seat_index);
        chairs_->CreateView<DecorativeChairView>(id);
    }
    seats_->CreatePlayerInfoViewParent(id, seat_index);
    seats_->CreateView<AvatarIconView>(id).SetSeat(id, own);
    auto& name = seats_->CreateView<PlayerNameView>(id);
    if (own) name.SetPlayerNameBackgroundAsOwn();
    else if (master) name.SetPlayerNameBackgroundAsGameMaster();
    if (master) {
        seats_->CreateView<PlayerGameMasterOptionView>(id).Show();
    } else {
        seats_->CreateView<PlayerNumberView>(id);
    }
}

void PlayerInfoPresenter::Fill(int id, const Profile& profile) {
    model_->Players[id] = {.AvatarId = profile.avatarId, .Name = profile.name, .ProfileTheme = profile.profileTheme, .PlayerUuid = profile.serverUuid,
        .ServerId = profile.sId, .Direction = seats_->GetPlayerDirection(id), .DecorativeItems = ConvertInventoryToCosmetics(profile.inventoryItems)};
    seats_->GetView<AvatarIconView>(id).SetAvatarIcon(profile.avatarId);
    seats_->GetView<PlayerNameView>(id).SetPlayerName(profile.name, profile.profileTheme);
    if (auto* number = seats_->TryGetView<PlayerNumberView>(id)) number->SetPlayerNumber(id + 1);
    SetTag(id, profile.clan);
    LoadLook(id).Forget();
}

void PlayerInfoPresenter::SetTag(int id, const Providers::Clan& clan) {
    auto* clans = foundation::ServiceLocator::TryFind<foundation::ClanActivationService>();
    if (clan.Tag.empty() || !clans || !clans->IsActive()) return;
    auto& tag = seats_->GetOrCreateView<PlayerTagView>(id);
    tag.SetTagName(clan.Tag);
    tag.SetTagCrown(std::ranges::equal(clan.Role, std::string_view("owner"), {}, [](unsigned char c) { return char(std::tolower(c)); }));
}

/// What has to be fetched; a seat doesn't wait for it.
Task<> PlayerInfoPresenter::LoadLook(int id) {
    if (id == model_->GameMasterId) co_return;
    const PlayerVisualAttributes who = model_->Players.at(id);
    const auto chair = co_await Cosmetics::Chair(who.ItemUrl(CosmeticItemsType::ChairItem, 0, who.Direction));
    chairs_->GetView<DecorativeChairView>(id).SetChairs(chair);
    if (const std::string url = who.ItemUrl(CosmeticItemsType::AvatarFrameItem); !url.empty()) {
        const auto frame = co_await Cosmetics::AvatarFrame(url);
        seats_->GetView<AvatarIconView>(id).SetAvatarFrame(frame);
    }
}

Task<> PlayerInfoPresenter::Appear(int id) {
    if (auto* chair = chairs_->TryGetView<DecorativeChairView>(id)) co_await chair->ShowWithAnimation();
    co_await seats_->GetView<PlayerInfoParentView>(id).PlayScaleUpAnimation();
}

/// The game master sees what lies before everybody.
Task<> PlayerInfoPresenter::ShowTableItems() {
    for (auto& [id, who] : std::map(model_->Players)) {
        const std::string url = who.ItemUrl(CosmeticItemsType::TableItem);
        if (id == model_->GameMasterId || url.empty()) continue;
        const auto item = co_await Cosmetics::TableItem(url);
        auto& view = seats_->GetOrCreateView<TableItemView>(id);
        view.SetItem(item);
        view.ShowWithAnimationForFirstTime().Forget();
    }
}

}  // namespace match

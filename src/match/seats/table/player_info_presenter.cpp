/*
 * Builds the table from a start message, live or replayed. Seating first puts the players in seat
 * order; SeatPlayers then writes the ids to the model, creates missing seats and fills them all. A
 * live start lets the seats appear one after another in a task that is kept, so that a later start
 * can stop it, while a replayed one shows them together. PlayersSeated is raised last in both
 * cases, when model and seats are complete.
 */
#include "match/seats/table/player_info_presenter.h"

#include "engine/kernel/strings.h"
#include "foundation/settings/feature_switches.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "match/core/assets/cosmetics.h"
#include "match/seats/table/equipped_items.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/item_views.h"
#include "match/seats/widgets/seat_marks.h"

using engine::Task;

namespace match {
namespace {

/// The entry fee was paid, and purchases in the match need the new balance. A start that comes while the table is being
/// built is a replayed one here, so those ask too.
void RequestWallet() {
    // Where no wallet service is registered, the match starts without the request.
    if (auto* wallet = foundation::ServiceLocator::TryFind<inventory::WalletDataGetterRequestService>())
        wallet->SendInventoryDataGetterRequest();
}

/// Gives a view its picture when that has come. Nothing waits for it.
template <class V> Task<> WhenLoaded(Task<engine::Sprite> picture, V& view, void (V::*set)(const engine::Sprite&)) {
    // The view is touched only after the picture has arrived, so seating goes on meanwhile.
    const engine::Sprite loaded = co_await picture;
    (view.*set)(loaded);
}

// The role's letter case does not matter: "Owner" counts like "owner".
bool IsClanOwner(const Providers::Clan& clan) { return engine::EqualsIgnoringCase(clan.Role, "owner"); }

}  // namespace

template <class Start>
PlayerInfoPresenter::Seating::Seating(const Start& start, int gameMasterLogicalId)
    : me(start.playerLogicalId), gameMaster(gameMasterLogicalId) {
    // Ids and profiles are paired by index. Should the lists differ in length, the surplus entries
    // are left out.
    for (std::size_t i = 0; i < std::min(start.allPlayerLogicalIds.size(), start.profiles.size()); ++i)
        players.push_back({start.allPlayerLogicalIds[i], start.profiles[i]});
    // Moves the game master behind the players and keeps the order of the others. If no id
    // matches, master is the end of the list.
    const auto master =
        std::stable_partition(players.begin(), players.end(), [this](auto& player) { return player.id != gameMaster; });
    // Turns the circle until the own seat is first: for ids 0 to 9 and me = 3 the order is 3, 4
    // ... 9, 0, 1, 2. A game master who is me is not found before master, and then the order stays
    // as it is.
    std::rotate(players.begin(), std::ranges::find(players.begin(), master, me, &Player::id), master);
}

void PlayerInfoPresenter::Present(const GeneralResponseModel<StartGameSuccessResponseModel>& start) {
    StartMatch(Seating(start.response));
}

void PlayerInfoPresenter::Present(const GeneralResponseModel<GameMasterModeStartGameSuccessResponseModel>& start) {
    StartMatch(Seating(start.response, start.response.gameMasterLogicalId));
}

void PlayerInfoPresenter::Present(const RejoinResponseModel<StartGameSuccessResponseModel>& start) {
    ResumeMatch(Seating(start.response));
}

void PlayerInfoPresenter::Present(const RejoinResponseModel<GameMasterModeStartGameSuccessResponseModel>& start) {
    ResumeMatch(Seating(start.response, start.response.gameMasterLogicalId));
}

void PlayerInfoPresenter::StartMatch(const Seating& seating) {
    RequestWallet();
    SeatPlayers(seating);
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::GameStart).Forget();
    // Started after SeatPlayers, which stops the previous run and creates the seats this one
    // animates.
    appearing_ = AppearOneByOne(seating);
    PlayersSeated.Raise(MatchStart::Live);
}

void PlayerInfoPresenter::ResumeMatch(const Seating& seating) {
    RequestWallet();
    SeatPlayers(seating);
    // New seats have a scale of zero, so they need the scale-up here too. Nothing is awaited, and
    // all players appear together.
    for (auto& player : seating.players) {
        ShowDecorativeChair(player.id).Forget();
        seats_->GetView<PlayerInfoParentView>(player.id).PlayScaleUpAnimation().Forget();
        if (model_->IsGameMaster()) ShowTableItem(player.id).Forget();
    }
    PlayersSeated.Raise(MatchStart::Replayed);
}

// Takes the seating by value: the coroutine outlives the call, and the caller's object is a
// temporary.
Task<> PlayerInfoPresenter::AppearOneByOne(Seating seating) {
    for (auto& player : seating.players) {
        // Each player's chair and seat finish before the next player begins.
        co_await ShowDecorativeChair(player.id);
        co_await seats_->GetView<PlayerInfoParentView>(player.id).PlayScaleUpAnimation();
    }
    if (!model_->IsGameMaster()) co_return;  // players see the items when the roles are dealt
    for (auto& player : seating.players)
        co_await ShowTableItem(player.id);
}

/// A second call only refills the seats.
void PlayerInfoPresenter::SeatPlayers(const Seating& seating) {
    // Comes first, so that an earlier appearance does not go on while the seats are refilled.
    if (appearing_) appearing_->Stop();
    // Both ids have to be set before the loop: creating and filling a seat ask the model who is me
    // and who is the game master.
    model_->MyLogicalId = seating.me;
    model_->GameMasterId = seating.gameMaster;
    title_->SetTitle(HeaderTitleTextKey::PreparingGame);
    sounds_->PlayBackGroundSound(SoundTypeAssetUniqueIdentifier::GameplayBGM);
    for (int seatIndex = 0; auto& [id, profile] : seating.players) {
        // A seat that stands already is kept, so SeatCreated is raised once per id. The index
        // counts on regardless and stays in step with the seating order.
        if (!seats_->HasSeat(id)) InitializePlayerInfoViews(id, seatIndex);
        FillSeat(id, profile);
        ++seatIndex;
    }
}

void PlayerInfoPresenter::InitializePlayerInfoViews(int id, int seatIndex) {
    const bool own = model_->IsMe(id), master = id == model_->GameMasterId;
    if (!master) {  // first, so that it stands behind
        chairs_->CreatePlayerInfoViewParent(id, seatIndex);
        chairs_->CreateView<DecorativeChairView>(id);
    }
    seats_->CreatePlayerInfoViewParent(id, seatIndex).GetNode().rect.scale = {0, 0};  // until it appears
    seats_->CreateView<AvatarIconView>(id).SetSeat(id, own);
    auto& name = seats_->CreateView<PlayerNameView>(id);
    if (own)
        name.SetPlayerNameBackgroundAsOwn();
    else if (master)
        name.SetPlayerNameBackgroundAsGameMaster();
    // The game master gets an options view in place of a number. Players' ids start at zero and
    // are shown from one, so id 3 reads as 4.
    if (master)
        seats_->CreateView<PlayerGameMasterOptionView>(id).Show();
    else
        seats_->CreateView<PlayerNumberView>(id).SetSeatNumber(id + 1, name);
    // The seat's views exist now, but FillSeat has yet to run. On a first start the model has no
    // entry for this id, so listeners that need the player's data should wait for PlayersSeated.
    SeatCreated.Raise(id);
}

void PlayerInfoPresenter::FillSeat(int id, const Profile& profile) {
    auto& who = model_->Players[id];
    // Replaces the whole entry: fields not named here return to their defaults, also on a refill.
    // The direction is asked of the seat, which therefore must exist already.
    who = {.AvatarId = profile.avatarId,
           .Name = profile.name,
           .ProfileTheme = profile.profileTheme,
           .PlayerUuid = profile.serverUuid,
           .ServerId = profile.sId,
           .Direction = seats_->GetPlayerDirection(id),
           .DecorativeItems = ConvertInventoryToCosmetics(profile.inventoryItems)};
    auto& avatar = seats_->GetView<AvatarIconView>(id);
    avatar.SetAvatarIcon(profile.avatarId);
    seats_->GetView<PlayerNameView>(id).SetPlayerName(profile.name, profile.profileTheme);
    SetTag(id, profile.clan);
    if (id == model_->GameMasterId) return;  // who has neither frame nor chair
    WhenLoaded(Cosmetics::AvatarFrame(who.ItemUrl(CosmeticItemsType::AvatarFrameItem)), avatar,
               &AvatarIconView::SetAvatarFrame)
        .Forget();
    // A chair has one picture for each side of the table, hence the direction; the frame is asked
    // for without one.
    WhenLoaded(Cosmetics::Chair(who.ItemUrl(CosmeticItemsType::ChairItem, 0, who.Direction)),
               chairs_->GetView<DecorativeChairView>(id), &DecorativeChairView::SetChairs)
        .Forget();
}

void PlayerInfoPresenter::SetTag(int id, const Providers::Clan& clan) {
    auto* clans = foundation::ServiceLocator::TryFind<foundation::ClanActivationService>();
    // A tag needs three things: text from the profile, a registered clan service, and that service
    // being active.
    if (clan.Tag.empty() || !clans || !clans->IsActive()) return;
    auto& tag = seats_->GetOrCreateView<PlayerTagView>(id);
    tag.SetTagName(clan.Tag);
    tag.SetTagCrown(IsClanOwner(clan));
}

Task<> PlayerInfoPresenter::ShowDecorativeChair(int id) {
    // The game master has no chair view, so the task then ends at once.
    if (auto* chair = chairs_->TryGetView<DecorativeChairView>(id)) co_await chair->ShowWithAnimation();
}

Task<> PlayerInfoPresenter::ShowTableItem(int id) {
    // Throws for an id the model does not know, so SeatPlayers has to run first.
    const std::string url = model_->Players.at(id).ItemUrl(CosmeticItemsType::TableItem);
    if (id == model_->GameMasterId || url.empty()) co_return;
    auto& view = seats_->GetOrCreateView<TableItemView>(id);
    // The picture loads in the background, and the animation does not wait for it.
    view.LoadItem(url).Forget();
    co_await view.ShowWithAnimationForFirstTime();
}

}  // namespace match

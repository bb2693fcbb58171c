/*
 * Fills one row of the older list and lets the player watch its match or open a profile. Operation
 * writes what both kinds of match share, then SetupGroup or SetupRandom writes the rest. Watch
 * hands a copy of the data to Spectate, which joins the match and, if that fails, calls back so
 * that the row raises matchEnded and the section can drop it.
 */
#include "matchside/tv/older/setup_reduv_od_item_component.h"

#include "assets/loaders/asset_manager_service.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "matchside/tv/reduv_od_ports.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using engine::Field;

namespace matchside {
namespace {

using OlderRow = SetupReduvOdItemComponent;

/// It outlives the row, which ends with the home scene when the match opens.
engine::Task<> Spectate(ReduvOdItemDto item, engine::Callback<void()> onEnded) {
    auto joining =
        foundation::ServiceLocator::Find<HomeSpectatorRoute>().JoinAsSpectator(item.GameId + ".nakama-node-1");
    // A refused join is taken as the end of the match. The analytics events below are raised after
    // a successful join alone.
    if (!co_await joining) {
        ui::Toast(engine::Texts::Get("tv.older.game_ended"));
        onEnded();
    } else if (item.GameType == ReduvOdGameType::Group) {
        foundation::Raise(analytics::ReduvOdGroupSpectator());
    } else {
        foundation::Raise(analytics::ReduvOdRandomSpectator());
    }
}

}  // namespace

const engine::TypeOf<SetupPlayerComponent> SetupPlayerComponent::type{
    "Features.ReduvOd.SetupPlayerComponent",
    {Field("item", &SetupPlayerComponent::item), engine::Operation("ShowProfile", &SetupPlayerComponent::ShowProfile)}};

const engine::TypeOf<OlderRow> OlderRow::type{
    "Features.ReduvOd.SetupReduvOdItemComponent",
    {engine::Base<ui::ComponentAbstract>(), Field("titleText", &OlderRow::titleText), Field("chip", &OlderRow::chip),
     Field("chipText", &OlderRow::chipText), Field("timeText", &OlderRow::timeText),
     Field("specialTitle", &OlderRow::specialTitle), Field("spectatorCountText", &OlderRow::spectatorCountText),
     Field("totalCupText", &OlderRow::totalCupText), Field("groupAvatar", &OlderRow::groupAvatar),
     Field("godRoot", &OlderRow::godRoot), Field("godDivider", &OlderRow::godDivider),
     Field("specialPlayer", &OlderRow::specialPlayer), Field("players", &OlderRow::players),
     engine::Operation("Watch", &OlderRow::Watch)}};

void SetupPlayerComponent::Set(const ReduvOdPlayer& player) {
    // Kept for ShowProfile, which needs the id after the player's data is gone.
    userId_ = player.UserId;
    item->Set(player);
}

void SetupReduvOdItemComponent::Operation() {
    timeText->SetKey("tv.minutes_ago", {ui::NumberText(dto.Time)});
    totalCupText->SetText(ui::NumberText(dto.TotalCup));
    spectatorCountText->SetText(ui::NumberText(dto.Spectators));
    godRoot->SetActive(dto.SpecialPlayer.has_value());
    godDivider->SetActive(dto.SpecialPlayer.has_value());
    if (dto.SpecialPlayer) specialPlayer->Set(*dto.SpecialPlayer);
    for (std::size_t i = 0; i < players.size(); ++i) {
        // The row has a fixed set of places, so spare ones are hidden: with three places and two
        // players, the third goes off.
        players[i]->GetNode().SetActive(i < dto.Players.size());
        if (i < dto.Players.size()) players[i]->Set(dto.Players[i]);
    }
    // Rows are pooled. Both branches set the titles, the colour, the chip and the avatar, so
    // nothing of the former match's kind remains.
    if (dto.GameType == ReduvOdGameType::Group)
        SetupGroup();
    else
        SetupRandom();
}

void SetupReduvOdItemComponent::SetupRandom() {
    constexpr int kOver13Code = 2;
    // Any other code is shown as under 13.
    const bool over13 = dto.MinimumOld == kOver13Code;
    specialTitle->SetKey("tv.god");
    specialTitle->color = engine::Color::Hex(0xFFFFFF);
    titleText->SetKey(dto.GameType == ReduvOdGameType::God ? "tv.with_god" : "tv.without_god");
    chipText->SetKey(over13 ? "tv.older.over_13" : "tv.older.under_13");
    groupAvatar->GetNode().SetActive(false);
    chip->style = over13 ? "badge" : "badge.violet";
}

void SetupReduvOdItemComponent::SetupGroup() {
    specialTitle->SetKey("tv.older.manager");
    specialTitle->color = engine::Color::Hex(0xFFE066);
    titleText->SetText(dto.GroupName);
    // GroupLevel is an index from 0, so a group at index 4 reads as level 5.
    chipText->SetKey("tv.older.level", {ui::NumberText(dto.GroupLevel + 1)});
    chip->style = "badge.blue";
    groupAvatar->sprite =
        assets::GetLoader("local").GetAssetOfType(assets::AssetKind::GroupAvatar, dto.GroupAvatar).Sprite;
    // A group whose picture gives no sprite shows no avatar instead of an empty frame.
    groupAvatar->GetNode().SetActive(bool(groupAvatar->sprite));
}

void SetupReduvOdItemComponent::Watch() {
    Spectate(dto, {this, [this] { matchEnded.Raise(); }}).Forget();
}

}  // namespace matchside

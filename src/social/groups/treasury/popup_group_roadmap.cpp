// The road of a group's levels, with the rewards of each.
#include <span>

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "social/groups/group_views.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"

using namespace engine;

namespace social::groups {

struct RoadmapPackageItem {
    Sprite picture;
    std::string text;
};

struct RoadmapLevelItemDto {
    int CurrentLevel = 0, GroupLevel = 0;  // the row's, and the group's
};

struct RoadmapItemDto : RoadmapLevelItemDto {
    double Progress = 0;  // on the way to the row's level
    std::vector<RoadmapPackageItem> PackageItems;
};

namespace {

std::optional<RoadmapPackageItem> TileOfReward(const PackageItem& item) {
    const std::string name = Lower(item.Currency.Name);
    if (name == "coin" || name == "gem") return {{Sprite::Named(name), ui::NumberText(item.Amount)}};
    if (name.find("avatar") != name.npos)
        return {{assets::AvatarImage::GetReadyOrDefault(item.Currency.Name), GroupStaticTexts::Get("AvatarReward")}};
    if ((name + item.Currency.Image).find("sticker") == name.npos) return std::nullopt;
    const Sprite sticker = GroupPicture(assets::AssetKind::Sticker, item.Currency.Image);
    return {{sticker ? sticker : Sprite::Named("sticker_default"), GroupStaticTexts::Get("StickerPackReward")}};
}

std::vector<RoadmapPackageItem> TilesOfLevel(const GroupChunckResponse& level, int newPlaces) {
    std::vector<RoadmapPackageItem> tiles;
    for (const PackageItem& item : level.RewardPackage)
        if (const auto tile = TileOfReward(item)) tiles.push_back(*tile);
    const auto addOption = [&](bool isUnlocked, const char* picture, const char* text) {
        if (isUnlocked) tiles.push_back({Sprite::Named(picture), GroupStaticTexts::Get(text)});
    };
    addOption(level.Discount > 0, "ticket", "DiscountOptionReward");
    addOption(level.HasNickname, "label", "NicknameOptionReward");
    addOption(level.HasSearchable, "magnifier", "SearchableOptionReward");
    addOption(level.HasHiddenMember, "masks", "HiddenMemberOptionReward");
    if (newPlaces > 0)
        tiles.push_back(
            {Sprite::Named("handshake"), GroupStaticTexts::Get("roadmap.places", {ui::NumberText(newPlaces)})});
    return tiles;
}

/// The places that a level adds. The server counts them from the type's limit, or, when it gives a number that is
/// no smaller than the places so far, in all.
int TakeNewPlaces(int given, int typeLimit, int& placesSoFar) {
    if (given < 1) return 0;
    const int places = given < placesSoFar ? given + typeLimit : given;
    return places - std::exchange(placesSoFar, places);
}

}  // namespace

/// A level's badge: its frame, with its number until the group has reached it.
class RoadmapLevelItem final : public Component {
public:
    static const TypeOf<RoadmapLevelItem> type;

    void Setup(const RoadmapLevelItemDto& level) {
        const bool isReached = level.GroupLevel >= level.CurrentLevel;
        currentLevel->SetText(isReached ? "" : ui::NumberText(level.CurrentLevel));
        rewardDoneIcon->SetActive(isReached);
        avatarFrame->sprite = GroupPicture(assets::AssetKind::GroupAvatarFrame, std::to_string(level.CurrentLevel));
    }

private:
    Ref<Label> currentLevel;
    Ref<Image> avatarFrame;
    Ref<Node> rewardDoneIcon;
};

const TypeOf<RoadmapLevelItem> RoadmapLevelItem::type{
    "Features.Groups.RoadmapLevelItem",
    {Field("currentLevel", &RoadmapLevelItem::currentLevel), Field("avatarFrame", &RoadmapLevelItem::avatarFrame),
     Field("rewardDoneIcon", &RoadmapLevelItem::rewardDoneIcon)}};

class RoadmapItem final : public Component {
public:
    static const TypeOf<RoadmapItem> type;

    void Setup(const RoadmapItemDto& level) {
        constexpr double kFillSeconds = 0.5;
        GetNode().Find<Panel>()->style = level.CurrentLevel == level.GroupLevel + 1 ? "row.own" : "row";
        levelText->SetKey("groups.roadmap.rewards", {ui::NumberText(level.CurrentLevel)});
        badge->Setup(level);
        Tween::FillTo(*progressBar, level.Progress, kFillSeconds);
        const auto bind = [](Panel& tile, const RoadmapPackageItem& reward, int, Lifetime&) {
            tile.GetNode().FindBelow<Image>()->sprite = reward.picture;
            tile.GetNode().FindBelow<Label>()->SetText(reward.text);
        };
        tiles_ = ui::MakePooledList<Panel, RoadmapPackageItem>(*rewardsContainer,
                                                               {.rowTemplate = "RoadmapPackageItem", .bind = bind});
        tiles_->Show(level.PackageItems);
    }

private:
    Ref<Label> levelText;
    Ref<RoadmapLevelItem> badge;
    Ref<Image> progressBar;
    Ref<Node> rewardsContainer;
    Own<ui::PooledList<Panel, RoadmapPackageItem>> tiles_;
};

const TypeOf<RoadmapItem> RoadmapItem::type{
    "Features.Groups.RoadmapItem",
    {Field("levelText", &RoadmapItem::levelText), Field("badge", &RoadmapItem::badge),
     Field("progressBar", &RoadmapItem::progressBar), Field("rewardsContainer", &RoadmapItem::rewardsContainer)}};

class Roadmap_GroupService final : public Component {
public:
    static const TypeOf<Roadmap_GroupService> type;

    void OnStart() override {
        const auto bind = [](RoadmapItem& row, const RoadmapItemDto& level, int, Lifetime&) { row.Setup(level); };
        rows_ = ui::MakePooledList<RoadmapItem, RoadmapItemDto>(list->Content(),
                                                                {.rowTemplate = "RoadmapItem", .bind = bind});
        rows_->SetFooter(*list->footer);
        list->retryClicked.Add(this, [this] { Load().Forget(); });
        Load().Forget();
    }

private:
    Task<> Load() {
        list->SetState(ui::ListState::Loading);
        auto levelsRequest = GroupServerManager::Get().RetrieveGroupLevels();
        auto groupRequest = GroupServerManager::Get().RetrieveGroup(OpenedGroupId());
        const auto levels = co_await levelsRequest;
        auto group = co_await groupRequest;
        if (!levels || !group) co_return list->SetState(ui::ListState::Failed);
        if (levels->size() < 2) co_return list->SetState(ui::ListState::Empty);
        list->SetState(ui::ListState::Rows);
        rows_->Show(RowsOf(*levels, *group));
        co_await NextFrame();
        rows_->ScrollTo(std::clamp(group->Level() + 1, 0, int(rows_->Items().size()) - 1));
    }

    /// Every group begins at the first level, which has no row.
    static std::vector<RoadmapItemDto> RowsOf(const GroupLevels& levels, const GroupResponse& group) {
        std::vector<RoadmapItemDto> rows;
        int places = group.Type.MembersLimit;
        const double reached = group.Level() + LevelProgress(group.CurrentXp, group.CurrentLevel, group.NextLevel);
        for (const GroupChunckResponse& level : std::span(levels).subspan(1)) {
            const int index = level.Id - 1;
            const int newPlaces = TakeNewPlaces(level.AdditionalMemberReward, group.Type.MembersLimit, places);
            rows.push_back(
                {{index, group.Level()}, std::clamp(reached - (index - 1), 0.0, 1.0), TilesOfLevel(level, newPlaces)});
        }
        return rows;
    }

    Ref<ui::ListView> list;
    Own<ui::PooledList<RoadmapItem, RoadmapItemDto>> rows_;
};

const TypeOf<Roadmap_GroupService> Roadmap_GroupService::type{"Features.Groups.Roadmap_GroupService",
                                                              {Field("list", &Roadmap_GroupService::list)}};

class Popup_GroupRoadmap final : public GroupPopup {
public:
    static const TypeOf<Popup_GroupRoadmap> type;
};

const TypeOf<Popup_GroupRoadmap> Popup_GroupRoadmap::type{"Features.Groups.Popup_GroupRoadmap", {Base<GroupPopup>()}};

void OpenRoadmap() { foundation::Popups().OpenPopup<Popup_GroupRoadmap>(); }

}  // namespace social::groups

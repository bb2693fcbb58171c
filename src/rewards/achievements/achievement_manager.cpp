/*
 * Loads the list of all achievements and those of one player, and hands both to the page through
 * callbacks. OpenPage notes whose achievements to show, StartShowingAchievment takes that note and
 * clears the page, and ShowPage repeats LoadPage until it succeeds or the player gives up. The
 * models' lookups treat entries with the same base id as levels of one achievement, ordered by
 * threshold.
 */
#include "rewards/achievements/achievement_manager.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"
#include "rewards/achievements/achievement_page_controller.h"
#include "rewards/achievements/achievement_presenters.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;
using namespace foundation;

namespace rewards {
namespace {

struct GetAllAchievementRequest : net::Request<std::vector<AchievementDataModel>> {
    GetAllAchievementRequest() : Request(GET, "/api/match/achievement/") {}
};
struct GetPlayerAchievementRequest : net::Request<SelfAchievementDataModel> {
    GetPlayerAchievementRequest() : Request(GET, "/api/player/achievement/") {}
};
// The id goes into the path: user 42 gives "/api/player/42/achievements/".
struct GetOtherUserAchievmentRequest : net::Request<std::vector<SingleOtherUserAchievmentModel>> {
    explicit GetOtherUserAchievmentRequest(int userId) : Request(GET, Path("/api/player/{}/achievements/", userId)) {}
};

int BaseIdOf(const AchievementDataModel& level) { return level.achievementBaseModel.Id; }

// Takes the levels by value, so the caller's list stays as it was unless it is moved in. For base
// 1, levels with bases 1, 2, 1 and thresholds 50, 10, 20 come back as 20, 50.
template <class Level> std::vector<Level> LevelsOfBase(std::vector<Level> levels, int baseId) {
    std::erase_if(levels, [baseId](auto& level) { return BaseIdOf(level) != baseId; });
    std::ranges::stable_sort(levels, {}, &AchievementDataModel::Threshold);
    return levels;
}

}  // namespace

std::vector<AchievementDataModel> AllAchievementDataModel::GetAllAchievementWithAchievementBaseId(int id) const {
    return LevelsOfBase(AllAchievementData, id);
}

// Takes the base from the first level that has this id. The pointer leads into AllAchievementData
// and is good only while that list is unchanged; it is null for an unknown id.
const AchievementBaseModel* AllAchievementDataModel::GetAchievementBaseWithAchievementBaseId(int id) const {
    const auto level = std::ranges::find(AllAchievementData, id, BaseIdOf);
    return level == AllAchievementData.end() ? nullptr : &level->achievementBaseModel;
}

// Looks for the id of a single level, not of its base. The pointer has the same limits as the one
// above.
const AchievementDataModel* AllAchievementDataModel::GetAchievementData(int achievementId) const {
    const auto level = std::ranges::find(AllAchievementData, achievementId, &AchievementDataModel::Id);
    return level == AllAchievementData.end() ? nullptr : &*level;
}

std::vector<AchievementDataModel> SelfAchievementDataModel::GetAllObtainedAchievementWithAchievementBaseId(
    int id) const {
    // The obtained entries wrap their level, so the levels are copied out before filtering.
    std::vector<AchievementDataModel> levels;
    for (auto& obtained : ObtainedAchievements)
        levels.push_back(obtained.Achievement);
    return LevelsOfBase(std::move(levels), id);
}

std::vector<InProgressAchievementModel> SelfAchievementDataModel::GetAllInProgressAchievementWithAchievementBaseId(
    int id) const {
    return LevelsOfBase(InProgressAchievements, id);
}

std::vector<AchievementDataModel> OtherUserAchievmentsModel::GetAllObtainedAchievementWithAchievementBaseId(
    int id) const {
    return LevelsOfBase(otherUserAchievements, id);
}

std::vector<AchievementDataModel> OtherUserAchievmentsModel::GetHighestAchievements(
    const AllAchievementDataModel& all) const {
    // The threshold in the full list takes precedence; the level's own serves when the list
    // doesn't have it.
    const auto thresholdOf = [&](const AchievementDataModel& level) {
        const auto* listed = all.GetAchievementData(level.Id);
        return listed ? listed->Threshold : level.Threshold;
    };
    std::vector<AchievementDataModel> highest;
    // Keeps one level for each base. Levels of base 1 at 10, base 2 at 5 and base 1 at 50 give
    // base 1 at 50, then base 2 at 5: a higher level takes the place of the lower one, and of two
    // equal ones the first stays.
    for (auto& level : otherUserAchievements) {
        const auto kept = std::ranges::find(highest, BaseIdOf(level), BaseIdOf);
        if (kept == highest.end())
            highest.push_back(level);
        else if (thresholdOf(*kept) < thresholdOf(level))
            *kept = level;
    }
    return highest;
}

Task<std::optional<AllAchievementDataModel>> AchievementManager::GetAllAchievement() {
    auto response = co_await GetAllAchievementRequest().Send();
    if (!response) co_return std::nullopt;
    co_return AllAchievementDataModel{std::move(*response)};
}

Task<std::optional<SelfAchievementDataModel>> AchievementManager::GetPlayerRawAchievementDataFromServer() {
    auto response = co_await GetPlayerAchievementRequest().Send();
    // The data is passed on as it came, since it needs no wrapping in another model as the other
    // two lists do.
    co_return response.data;
}

Task<std::optional<OtherUserAchievmentsModel>> AchievementManager::GetOtherUserAchivementRequest(int userId) {
    auto response = co_await GetOtherUserAchievmentRequest(userId).Send();
    if (!response) co_return std::nullopt;
    co_return OtherUserAchievmentsModel{std::move(*response)};
}

void AchievementManager::OpenPage(int userId) {
    // Set before the page opens, so that it is ready when StartShowingAchievment takes it.
    viewedPlayer_ = userId;
    if (auto* page = Popups().OpenPopup<AchievementPageController>()) page->Setup({});
}

void AchievementManager::ClearContentParent() {
    showing_.End();
    OnCleanCallBack.Raise();
    // Lets CreateErrorPopUp show its message again for the next showing.
    didWeShowErrorMessage_ = false;
}

void AchievementManager::StartShowingAchievment() {
    // The presenter is put in place first, because the load hands over its results only through
    // callbacks.
    if (auto* page = Popups().GetPopup<AchievementPageController>())
        page->ContentParent->FindOrAdd<AchievementManagerPresenter>();
    ClearContentParent();
    // Taking the player also resets it, so a later showing without OpenPage is of the player's own
    // achievements. Nothing waits for the task, so ShowPage deals with failures itself.
    ShowPage(std::exchange(viewedPlayer_, kOwnPlayer), showing_).Forget();
}

Task<> AchievementManager::ShowPage(int userId, Lifetime& showing) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    // Each retry requests everything anew, the full list included. A player who declines has the
    // page closed, if it is still there.
    while (!co_await LoadPage(userId, showing)) {
        const bool triesAgain = co_await ui::Popup_Message::Ask({.Title = PopupTexts::title_ReferralRequestError,
                                                                 .Content = PopupTexts::message_ReferralRequestError,
                                                                 .Kind = ui::DialogKind::Error,
                                                                 .ConfirmButtonTitle = Texts::Get("lists.retry")});
        if (triesAgain) continue;
        if (auto* page = Popups().GetPopup<AchievementPageController>()) page->ClosePopup();
        co_return;
    }
}

/// Nothing shows before it is known which achievements the player has: without them, all would look locked.
Task<bool> AchievementManager::LoadPage(int userId, Lifetime&) {
    // Lives until this coroutine returns, so it is gone before ShowPage asks about a retry.
    const ui::Loading loading(Texts::Get("busy.achievements"));
    const auto catalogue = co_await GetAllAchievement();
    if (!catalogue) co_return false;
    // Players can also be opened by their own id, which must lead to the branch for their own
    // data. The stored id is text, hence the conversion.
    if (userId != kOwnPlayer && std::to_string(userId) != Data<ID>()) {
        const auto earned = co_await GetOtherUserAchivementRequest(userId);
        if (!earned) co_return false;
        // Raised only when both answers are in, so a failed load hands over nothing. The full list
        // goes first in both branches.
        OnRecieveAllAchievementCallBack.Raise(*catalogue);
        OnRecieveOtherUserAchievementCallBack.Raise(*earned);
    } else {
        const auto own = co_await GetPlayerRawAchievementDataFromServer();
        if (!own) co_return false;
        OnRecieveAllAchievementCallBack.Raise(*catalogue);
        OnRecieveUserAchievementCallBack.Raise(*own);
    }
    co_return true;
}

void AchievementManager::CreateErrorPopUp() {
    // Several failures in one showing give one message; ClearContentParent resets the flag.
    if (std::exchange(didWeShowErrorMessage_, true)) return;
    ui::Popup_Message::Show({.Title = Texts::Get("prizes.achievements.ErrorTitle"),
                             .Content = Texts::Get("prizes.achievements.ErrorMessage"),
                             .Kind = ui::DialogKind::Error});
}

}  // namespace rewards

/*
 * Draws a board's banner and opens a popup with its details on a tap. Setup keeps a copy of the
 * data, which OpenBannerPopup reads later, so Setup has to come first.
 */
#include "seasons/leaderboard/leaderboard_banner.h"

#include "seasons/leaderboard/popup_banner.h"

using namespace engine;

namespace seasons {

const TypeOf<LeaderboardBanner> LeaderboardBanner::type{
    "Features.LayerThree.Leaderboard.LeaderboardBanner",
    {Operation("OpenBannerPopup", &LeaderboardBanner::OpenBannerPopup)}};

void LeaderboardBanner::Setup(const LeaderBoardBannerData& data) {
    data_ = data;
    // An inactive banner passes an empty address, whatever picture the data names.
    ShowBannerImage(*GetNode().Find<Image>(), data.bannerIsActive ? data.bannerImageUrl : "");
}

void LeaderboardBanner::OpenBannerPopup() {
    foundation::Popups().OpenPopup<Popup_Banner>()->Setup({.title = data_.bannerPopupTitleText,
                                                           .description = data_.bannerPopupDescText,
                                                           .buttonText = data_.bannerPopupButtonText,
                                                           .imageUrl = data_.bannerPopupImageUrl,
                                                           .url = data_.bannerUrl});
}

}  // namespace seasons

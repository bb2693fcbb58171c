#include "foundation/data/data_manager.h"
#include "matchside/opinion/rate_app_handler.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// Keeps away the rating prompt and the table of bans, for a tour that goes on after a match that it may win.
const TourStep kNoWinPopups("no_win_popups", [](Tour&, const std::string&) {
    foundation::ServiceLocator::Find<matchside::RateAppHandler>().TagThatRateWasShown(true);
    foundation::SetData<foundation::IsSeenBanPopup>(true);
});

}  // namespace
}  // namespace test

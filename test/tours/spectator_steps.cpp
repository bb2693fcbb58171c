#include "engine/device/device.h"
#include "foundation/data/data_manager.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// Hands the game a link to watch the match with this id; with "last", the one that it watched last.
const TourStep kSpectateLink("spectate_link", [](Tour&, const std::string& match) {
    const std::string id = match == "last" ? foundation::Data<foundation::LastSpectatingID>() : match;
    engine::Device::linkOpened.Raise("gloamtide://game?spectate_match?id!" + id);
});

}  // namespace
}  // namespace test

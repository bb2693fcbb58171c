#include "test/support/fake_headset.h"
#include "test/tours/tour.h"

namespace test {
namespace {

/// `microphone off` unplugs the microphone, and `microphone on` plugs it in.
const TourStep kMicrophone("microphone",
                           [](Tour&, const std::string& state) { FakeHeadset::OfTheGame().plugged = state == "on"; });

/// `recording` waits until the game has opened the microphone.
const TourStep kRecording("recording", [](Tour& tour, const std::string&) {
    tour.WaitUntil([] { return FakeHeadset::OfTheGame().IsRecording(); }, "the microphone stays closed");
});

}  // namespace
}  // namespace test

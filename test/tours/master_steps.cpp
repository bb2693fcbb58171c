#include "test/tours/tour.h"

namespace test {
namespace {

/// `hold NODE`: a finger rests on it for longer than a second.
const TourStep kHold("hold", [](Tour& tour, const std::string& node) { tour.Do("drag " + node + " 0 0 1.3"); });

}  // namespace
}  // namespace test

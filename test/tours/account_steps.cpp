#include "test/tours/tour.h"

namespace test {
namespace {

/// `code 09121234567` types the one-time code that the server sent there last.
const TourStep kCode("code", [](Tour& tour, const std::string& to) {
    tour.Do("text " + tour.server.store.Get(0, "code " + to)["code"].String());
});

/// `erase 5` takes so many letters out of the field that has the focus.
const TourStep kErase("erase", [](Tour& tour, const std::string& count) {
    tour.Do("key end");
    for (int left = std::stoi(count); left > 0; --left)
        tour.Do("key backspace");
});

}  // namespace
}  // namespace test

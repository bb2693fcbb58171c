// The steps that all tours share. A feature's own steps are in FEATURE_steps.cpp.
#include "test/tours/tour.h"

namespace test {
namespace {

using engine::Json;
using Rest = const std::string&;

constexpr double kSecondsPerHour = 3600;

// Looking

const TourStep kSee("see",
                    [](Tour& tour, Rest text) { tour.WaitUntil([&] { return tour.Sees(text); }, "it did not come"); });
// This passes as soon as the text isn't seen, even if it never was there.
const TourStep kGone("gone",
                     [](Tour& tour, Rest text) { tour.WaitUntil([&] { return !tour.Sees(text); }, "it stays"); });
// The text has to stay away for a whole second, looked for every 0.1 seconds. That second is set
// here, so `within` doesn't change it.
const TourStep kAbsent("absent", [](Tour& tour, Rest text) {
    if (RunUntil([&] { return tour.Sees(text); }, 1, 0.1)) throw std::runtime_error("it is there");
});
// A member function can stand here because std::function calls it on its first argument, the tour,
// with the rest of the line.
const TourStep kPicture("picture", &Tour::TakePicture);
const TourStep kFilm("film", [](Tour& tour, Rest rest) {
    const auto [name, line] = SplitWord(rest);
    tour.Film(name, line);
});
const TourStep kAllow("allow", &Tour::AllowError);

// Time and scripts

const TourStep kPass("pass", [](Tour&, Rest seconds) { RunFor(std::stod(seconds), 0.1); });
// Only the clock jumps; the hours aren't played. "skip 0.5" adds 0.5 * 3600 * 1000 = 1800000 to
// the epoch, and the short run lets frames pass at the new time.
const TourStep kSkip("skip", [](Tour& tour, Rest hours) {
    tour.epoch += std::int64_t(std::stod(hours) * kSecondsPerHour * 1000);
    RunFor(0.1);
});
// "within 60 see Start" does "see Start" with a patience of 60 seconds.
const TourStep kWithin("within", [](Tour& tour, Rest rest) {
    const auto [seconds, line] = SplitWord(rest);
    tour.DoWithin(std::stod(seconds), line);
});
const TourStep kDo("do", &Tour::DoPart);

// The device

const TourStep kRestart("restart", [](Tour& tour, Rest) { tour.Restart(); });
const TourStep kSize("size", [](Tour&, Rest size) {
    int width = 0, height = 0;
    if (std::sscanf(size.c_str(), "%dx%d", &width, &height) != 2) throw std::runtime_error("write it as 540x960");
    engine::Screen::Resize(width, height);
    engine::Texture::SetLargestScreen(width, height);
});
// Both sides change together, so that the reach which the device reports agrees with the state of
// the server's network.
void SetOnline(Tour& tour, bool online) {
    tour.device.reach = online ? engine::Device::Reach::Wifi : engine::Device::Reach::None;
    tour.server.network.SetOnline(online);
}
const TourStep kOffline("offline", [](Tour& tour, Rest) { SetOnline(tour, false); });
const TourStep kOnline("online", [](Tour& tour, Rest) { SetOnline(tour, true); });
// Only the newest link counts, and a part of it is enough. back() needs a link, so the check for
// an empty list comes first.
const TourStep kOpened("opened", [](Tour& tour, Rest link) {
    auto& links = tour.device.links;
    tour.WaitUntil([&] { return !links.empty() && links.back().find(link) != link.npos; }, "no such link was opened");
});

// The server

const TourStep kFail("fail", [](Tour& tour, Rest rest) {
    // The spaces belong to the separator, so a call may itself have a bare "=" in it. In the
    // example below, the call is "GET /api/x/" and the fault is what follows the three characters.
    const auto equals = rest.find(" = ");
    if (equals == rest.npos) throw std::runtime_error("write it as: fail GET /api/x/ = 503 maintenance_mode");
    tour.server.Fail(rest.substr(0, equals), practice::Fault::Parse(rest.substr(equals + 3)));
});
const TourStep kHeal("heal", [](Tour& tour, Rest call) { tour.server.Heal(call); });
const TourStep kCalled("called", [](Tour& tour, Rest rest) {
    const auto [times, call] = SplitWord(rest);
    const std::size_t wanted = std::stoul(times);
    // The wait ends at the wanted count and the next line refuses a higher one. With 0 there is
    // nothing to wait for, so only calls made up to now are judged.
    tour.WaitUntil([&] { return tour.server.Calls(call).size() >= wanted; }, "it was called less often");
    if (tour.server.Calls(call).size() > wanted) throw std::runtime_error("it was called more often");
});
// The value is all that follows the second word, so its JSON may contain spaces. A text needs its
// quotes.
const TourStep kConfig("config", [](Tour& tour, Rest rest) {
    const auto [file, change] = SplitWord(rest);
    const auto [path, value] = SplitWord(change);
    tour.server.Change(file, path, Json::Parse(value));
});
const TourStep kSeed("seed", [](Tour& tour, Rest seed) { tour.server.random.seed(std::stoull(seed)); });
const TourStep kGive("give", [](Tour& tour, Rest rest) {
    const auto [amount, currency] = SplitWord(rest);
    tour.server.players.Give(tour.PlayerId(), currency, std::stoll(amount));
});
const TourStep kProfile("profile", [](Tour& tour, Rest members) {
    tour.server.players.Change(tour.PlayerId(), Json::Parse(members));
});

}  // namespace
}  // namespace test

#include "test/support/practice_server.h"

#include <sstream>

#include "test/support/frame_meter.h"

namespace test {
namespace {

using engine::Json;

practice::ServerOptions Stepped(practice::ServerOptions options) {
    options.stepped = true;
    return options;
}

Json& FindOrAdd(Json& parent, const std::string& key) {
    if (!parent.IsList()) return parent.Set(key, parent[key]);
    auto& items = parent.MutableItems();
    if (key.find_first_not_of("0123456789") == key.npos) return items.at(std::stoul(key));
    auto named = std::ranges::find(items, key, [](auto& item) { return item.Get("name", ""); });
    return named != items.end() ? *named : parent.Add({{"name", key}});
}

}  // namespace

TestServer::TestServer(practice::ServerOptions options) : Server(std::move(options)) {
    SetTime(engine::UnixMillis());
    Do([this] { random.seed(1); });
    Change("season.json", "running", false);  // its introduction would open in every test; those of the season start it
    // Their popups open by themselves. A test that wants them brings them back with test/support/shipped_data.h.
    Change("prizes.json", "daily", Json::Array());
    Change("boards.json", "events", Json::Array());
    Change("starter_pack.json", "active", false);
    Change("match_types.json", "server_authoritative.discount", nullptr);  // else prices would go by the clock
    Change("inbox.json", "popups", false);
    Change("inbox.json", "popups_after_hours", 0);
    Change("shop.json", "sections.3.state", "coming_soon");  // the shipped shop has no section in this state
    // The supporter banners take the place of the monthly board and of the waiting page's tips.
    Change("configuration.json", "json_config.AdvanceSupporter_feature_activation.config.is_active", false);
    // Of the sponsors only the table's stay; the others would add icons and downloads to every test.
    Change("configuration.json", "json_config.Kethra_feature_activation.config.is_active", false);
    Change("configuration.json", "json_config.main_menu_ads_new.config.main_menu_ads_new", Json::Array());
    Change("configuration.json", "json_config.full_image_ad_configs.config.full_image_ad_configs_list", "");
    for (const std::string entry : {"adplay_config", "loading_screen_ad", "advertiesement_Loading_screen"})
        Change("configuration.json", "json_config." + entry + ".is_active", false);
    Json packages = Do([this] { return Data("shop.json")["packages"]; });
    std::erase_if(packages.MutableItems(), [](const Json& package) { return package.Has("support_type"); });
    Change("shop.json", "packages", packages);
    engine::Loop::Get().update.Add(follower_.get(), [this](double) {
        Do([this] { SetTime(engine::UnixMillis()); });  // on a busy machine the test's time waits for the server
    });
}

Json TestServer::SignUp(const std::string& device) {
    return Do([&] { return players.Own({players.New({{"device", device}})}); });
}

void TestServer::Change(const std::string& file, const std::string& path, Json value) {
    Do([&] {
        Json document = Data(file);
        Json* place = &document;
        std::istringstream keys(path);
        for (std::string key; std::getline(keys, key, '.');)
            place = &FindOrAdd(*place, key);
        *place = std::move(value);
        ReplaceData(file, std::move(document));
    });
}

PracticeServer::PracticeServer(practice::ServerOptions options) : TestServer(Stepped(std::move(options))) {
    engine::Loop& loop = engine::Loop::Get();
    loop.update.Add(&network, [this, &loop, last = std::make_shared<double>(loop.real.now)](double) {
        const FrameMeter::ServerAtWork working;
        Web().Step(loop.real.now - std::exchange(*last, loop.real.now));
    });
}

PracticeTest::Reply PracticeTest::Ask(const std::string& call, const Json& body, const std::string& token) {
    auto space = call.find(' ');
    engine::HttpRequest request{.method = call.substr(0, space), .url = server.Address() + call.substr(space + 1)};
    if (!body.IsNull()) request.body = body.Text();
    if (!token.empty()) request.headers = {{"Authorization", "Bearer " + token}};
    std::optional<engine::HttpResponse> answer;
    http->Send(request, {&Root(), [&](const engine::HttpResponse& a) { answer = a; }});
    EXPECT_TRUE(RunUntil([&] { return answer.has_value(); })) << call;
    if (!answer) return {};
    return {answer->status, Json::TryParse(answer->body).value_or(Json()), *answer};
}

}  // namespace test

#pragma once
#include "assets/install.h"
#include "assets/prefetch/cosmetic_prefetch.h"
#include "engine/view/canvas.h"
#include "engine/view/graphics.h"
#include "foundation/services/event_manager.h"
#include "foundation/services/service_locator.h"
#include "foundation/util/log.h"
#include "test/support/fake_http.h"
#include "test/support/recording_device.h"
#include "test/support/screen_test.h"

namespace test {

/// All services of art, servers that answer by script, and a screen.
class AssetsTest : public PlayTest {
protected:
    AssetsTest() {
        foundation::logReader = [this](foundation::LogLevel, const std::string& line) { log.push_back(line); };
        Restart();
        canvas = &Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
    }
    ~AssetsTest() override { foundation::logReader = nullptr; }

    enum class Prefetching { Off, On };
    /// As a new start of the game: what was in memory is gone, what lies on the device stays. Unless it is asked for,
    /// nothing is downloaded behind the test's back.
    void Restart(Prefetching prefetching = Prefetching::Off) {
        foundation::ServiceLocator::Clear();
        foundation::ServiceLocator::Init();
        foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
        assets::Install();
        if (prefetching == Prefetching::Off) foundation::ServiceLocator::UnRegister<assets::CosmeticPrefetch>();
    }
    template <class T> T& Graphic(const char* name = "Picture") {
        auto& node = canvas->AddChild(name);
        node.rect.SetSize({200, 200});
        return node.Add<T>();
    }
    /// A picture of so many pixels, by which it is told from others.
    static std::string Png(int size) {
        return engine::Texture::FromPixels(size, size, std::vector<std::uint32_t>(std::size_t(size * size), 0xFF3366CC))
            ->Png();
    }
    static int SizeOf(const engine::Sprite& sprite) { return sprite ? sprite.texture->Width() : 0; }
    int TimesLogged(const std::string& part) const {
        return int(std::ranges::count_if(log, [&](auto& line) { return line.find(part) != line.npos; }));
    }
    /// Takes the network away for long enough that the game notices its return.
    void Reconnect() {
        device.reach = engine::Device::Reach::None;
        loop.Run(1.5);
        device.reach = engine::Device::Reach::Mobile;
        loop.Run(1.5);
    }

    std::vector<std::string> log;
    RecordingDevice device;
    FakeHttp http;
    engine::Ref<engine::Node> canvas;
};

}  // namespace test

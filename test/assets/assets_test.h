#pragma once
#include "assets/install.h"
#include "engine/view/canvas.h"
#include "engine/view/graphics.h"
#include "foundation/services/service_locator.h"
#include "test/support/fake_http.h"
#include "test/support/recording_device.h"
#include "test/support/screen_test.h"

namespace test {

/// All services of art, servers that answer by script, and a screen.
class AssetsTest : public PlayTest {
protected:
    AssetsTest() {
        Restart();
        canvas = &Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
    }
    /// As a new start of the game: what was in memory is gone, what lies on the device stays.
    void Restart() {
        foundation::ServiceLocator::Clear();
        foundation::ServiceLocator::Init();
        assets::Install();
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

    RecordingDevice device;
    FakeHttp http;
    engine::Ref<engine::Node> canvas;
};

}  // namespace test

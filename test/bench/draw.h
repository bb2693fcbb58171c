/*
 * Paints imitations of the game's screens directly with the painter, without a world or a loop,
 * and times each of them. Run hands a scene to Frame, which sets up a painter on the shared pixel
 * buffer, lays the background, calls the scene and trims the rasters. The scenes are built from
 * small helpers that take coordinates from the upper left corner and convert them for the painter.
 * These helpers reach the painter through painter_, so they may be called only from within a scene
 * that Frame runs. One Drawing serves all the measurements, so later ones profit from what earlier
 * ones have already prepared.
 */
#pragma once
#include "engine/draw/painter.h"
#include "engine/draw/style.h"
#include "test/bench/measure.h"

namespace bench {

/// Frames as full as the game's, at 1080 x 1920: they must leave time for all else within 16 ms.
class Drawing {
public:
    static void Run() {
        Drawing drawing;
        std::puts("Drawing (ms a frame)");
        // Has to come first and run just once, since a second run would find texts and pictures
        // prepared. With a single sample, the median and the slowest tenth print the same number.
        Measure("the first frame of the home screen", [&] { drawing.Frame([&] { drawing.Home(); }); }, 1);
        Measure("home screen", [&] { drawing.Frame([&] { drawing.Home(); }); });
        Measure("table with ten seats", [&] { drawing.Frame([&] { drawing.Table(); }); });
        Measure("table under a popup", [&] {
            drawing.Frame([&] {
                drawing.Table();
                drawing.Popup();
            });
        });
        Measure("popup that fades and grows", [&] {
            drawing.Frame([&] {
                drawing.Table();
                // Set after Table, so that only the popup fades and grows. The opacity goes from
                // 0.5 to 0.95 in ten steps and the size from 0.8 to 0.99 in twenty, so
                // neighbouring frames differ in both. Nothing is restored, because the next frame
                // starts with a new painter.
                drawing.painter_->Fade(0.5 + drawing.frame_ % 10 * 0.05);
                double size = 0.8 + drawing.frame_ % 20 * 0.01;
                drawing.painter_->Transform(engine::Affine::Scale({size, size}));
                drawing.Popup();
            });
        });
        // Lives outside the measured lambda and keeps counting, so the 60 frames shape 60 * 20 =
        // 1200 different texts and no earlier shaping can be reused.
        int number = 0;
        Measure("shaping and drawing 20 new texts", [&] {
            drawing.Frame([&] {
                for (int i = 0; i < 20; ++i)
                    drawing.Text("پیام تازهٔ شمارهٔ " + std::to_string(++number), "body", 540, 80 * i + 100, 900);
            });
        });
    }

private:
    // The painter has its origin in the middle of the screen, with y pointing up, and an area is
    // given by its lower left corner. At(32, 40, 1016, 148) becomes x = 32 - 540 = -508 and y =
    // 960 - 40 - 148 = 772.
    static engine::Area At(double x, double y, double w, double h) {
        return {x - 540, 960 - y - h, w, h};
    }  // from the upper left corner
    void Frame(const std::function<void()>& draw) {
        ++frame_;
        engine::Painter painter(pixels_.data(), 1080, 1920, 1080 * 4, 1);
        // Points to a local object and is stale once Frame returns, until the next call sets it
        // again.
        painter_ = &painter;
        painter.Box("background", At(0, 0, 1080, 1920));
        draw();
        engine::TrimRasters(engine::RoomForRasters(1080, 1920));
    }
    void Box(const char* name, double x, double y, double w, double h) { painter_->Box(name, At(x, y, w, h)); }
    void Art(const std::string& name, double x, double y, double size) {
        painter_->Picture(engine::Sprite::Named(name), At(x, y, size, size), {.shadow = 5});
    }
    // Here x and y name the middle of the block, unlike in Box and Art, where they name the upper
    // left corner. With x = 540, y = 100 and width 900, a block 40 high starts at -450 and has its
    // top at 960 - 100 + 20 = 880.
    void Text(const std::string& text, const char* look, double x, double y, double width = 300) {
        auto block = engine::TextBlock::Shape(text, engine::HouseText(look), width);
        painter_->Text(*block, {x - 540 - width / 2, 960 - y + block->Size().y / 2});
    }
    // The caption stands 6 above the middle and keeps 20 free on either side: a button 332 wide
    // leaves 292 for its text.
    void Button(const char* style, const std::string& text, double x, double y, double w, double h = 136) {
        Box(style, x, y, w, h);
        Text(text, style, x + w / 2, y + h / 2 - 6, w - 40);
    }

    void Home() {
        Box("card", 596, 40, 452, 132);
        Art("avatar_1", 904, 32, 148);
        Text("آرش کمانگیر", "name", 760, 78);
        Box("bar", 624, 112, 262, 38);
        Box("bar.fill", 714, 112, 172, 38);
        for (int i = 0; i < 2; ++i) {
            Box("pill", 32, 40 + i * 88, 290, 76);
            Art(i ? "gem" : "coin", 244, 36 + i * 88, 84);
            Text("۲۴٬۸۵۰", "number", 170, 78 + i * 88, 200);
            Box("button.side", 340, 40 + i * 88, 76, 76);
            Art(i ? "ph_settings" : "ph_mail", 358, 58 + i * 88, 40);
        }
        Box("card", 32, 232, 1016, 232);
        Art("gift", 120, 240, 200);
        Text("جشن شب یلدا", "title", 820, 300, 420);
        Text("هر برد، ۲ برابر سکه جایزه دارد", "body", 780, 362, 500);
        Art("full_moon", 244, 554, 592);
        Art("detective", 320, 690, 460);
        Art("wolf", 140, 920, 230);
        Art("crystal_ball", 740, 980, 170);
        const char* sides[] = {"gift", "scroll", "medal", "target"};
        for (int i = 0; i < 4; ++i) {
            // The first two go to the right edge and the others to the left, while i % 2 picks the
            // row. The last one, i = 3, lands at x = 48 and y = 574 + 196 = 770.
            double x = i < 2 ? 900 : 48, y = 574 + i % 2 * 196;
            Box("button.side", x, y, 132, 132);
            Art(sides[i], x + 17, y + 10, 98);
            Text("مأموریت", "label", x + 66, y + 134);
            Box("badge", x + 100, y - 15, 46, 46);
        }
        Box("card", 190, 1206, 700, 112);
        Art("masks", 772, 1218, 88);
        Text("بازی کلاسیک", "name", 600, 1242, 400);
        Text("۱۰ نفره • حدود ۲۰ دقیقه", "secondary", 600, 1286, 400);
        Box("button.gold", 130, 1360, 820, 190);
        Text("شروع بازی", "start", 540, 1440, 700);
        Box("pill.dark", 380, 1592, 320, 56);
        Text("۱۲٬۴۸۰ بازیکن آنلاین", "secondary", 540, 1620);
        Box("tabbar", -6, 1716, 1092, 230);
        Box("tabbar.tab", 438, 1690, 204, 206);
        const char* tabs[] = {"shop", "handshake", "house", "trophy", "speech"};
        for (int i = 0; i < 5; ++i) {
            // The tabs run from right to left, 216 apart, and each label is centred under its
            // picture, as 928 + 44 = 972. The middle one, i = 2, is centred at 540, as is the
            // highlighted tab drawn before.
            Art(tabs[i], 928 - i * 216, 1742, 88);
            Text("فروشگاه", "tab.off", 972 - i * 216, 1862);
        }
    }

    void Table() {
        Box("card", 32, 40, 1016, 148);
        Art("sun", 912, 58, 108);
        Text("روز دوم", "title", 800, 86);
        Text("نوبت صحبت: نگار", "secondary", 780, 142);
        painter_->Cached("bench table", At(190, 340, 700, 900), 60, [](cairo_t* cairo) {
            engine::BoxStyle wood = engine::HouseBox("popup");
            wood.radius = 340;
            wood.Draw(cairo, 700, 900);
        });
        for (int i = 0; i < 10; ++i) {
            // Ten seats stand clockwise on a circle of radius 410, 36 degrees apart. The added
            // half step leaves the very top and bottom free: seat 0 is at 18 degrees, about x =
            // 667 and y = 400.
            double angle = (i + 0.5) * M_PI / 5, x = 540 + 410 * std::sin(angle), y = 790 - 410 * std::cos(angle);
            painter_->Save();
            // A radius of half the side cuts the avatar to a circle. Restore must come before the
            // name plate, which reaches below the circle and would otherwise be cut off.
            painter_->Clip(At(x - 78, y - 78, 156, 156), 78);
            Box("tab", x - 78, y - 78, 156, 156);
            Art("avatar_" + std::to_string(i + 1), x - 78, y - 78, 156);
            painter_->Restore();
            Box("name", x - 89, y + 66, 178, 48);
            Text("محمدحسین رضایی", "secondary", x - 16, y + 90, 122);
            Box("number", x + 45, y + 70, 40, 40);
            Text("۷", "secondary", x + 65, y + 90, 60);
        }
        Box("card", 32, 1344, 1016, 300);
        for (int i = 0; i < 3; ++i)
            Text("مریم: من از اول به کاوه شک داشتم 🤔", "body", 540, 1404 + i * 84, 940);
        Button("button.green", "صحبت", 716, 1690, 332);
        Button("button.red", "رأی", 374, 1690, 332);
        Button("button.violet", "واکنش", 32, 1690, 332);
    }

    void Popup() {
        // Covers the whole screen, so it has to be drawn after the table and before the popup's
        // own boxes.
        Box("scrim", 0, 0, 1080, 1920);
        Box("popup", 60, 1316, 960, 540);
        Box("well", 88, 1452, 904, 200);
        Art("vote", 800, 1290, 188);
        Text("رأی‌گیری نهایی", "title", 540, 1392, 500);
        Box("button.close", 88, 1348, 84, 84);
        Art("ph_x", 109, 1365, 42);
        Text(
            "مطمئنی که می‌خواهی به کاوه رأی بدهی؟ اگر رأی بیاورد از بازی بیرون می‌رود و نقشش آشکار می‌شود.",
            "body", 540, 1552, 820);
        Button("button.green", "بله، رأی می‌دهم", 554, 1680, 438);
        Button("button.violet", "انصراف", 88, 1680, 438);
    }

    std::vector<std::uint32_t> pixels_ = std::vector<std::uint32_t>(1080 * 1920);
    engine::Painter* painter_ = nullptr;
    int frame_ = 0;
};

}  // namespace bench

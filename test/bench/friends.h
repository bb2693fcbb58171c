/*
 * Shows a column with one section of made-up friends and times it at two scrolling speeds, then
 * under a repeated update. A scrolling step moves the list's content, runs one frame of the loop
 * and draws the whole world into a pixel buffer. The update is timed by itself, without a frame or
 * any drawing.
 */
#pragma once
#include "engine/kernel/template.h"
#include "foundation/services/service_locator.h"
#include "social/lists/social_column.h"
#include "test/bench/measure.h"
#include "ui/lists/list_view.h"

namespace bench {

/// 1,000 friends on a screen of 1080 x 1920, scrolled and drawn. The goal is under 4 ms a frame.
struct FriendsList {
    static void Run() {
        constexpr int kFriends = 1000, kAvatars = 24, kStates = 3;
        std::puts("A list of 1,000 friends (ms a frame)");
        engine::Screen::Resize(1080, 1920);
        engine::Loop loop;
        engine::World world;
        foundation::ServiceLocator::Init();
        engine::Node& screen = world.Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
        engine::Templates::Build("Background", screen);
        engine::Node& tab = engine::Templates::Build("Social_Column", screen);
        tab.rect.Stretch(32, 236, 32, 362);

        social::SocialSection friends{.title = "friends.sections.friends", .limit = kFriends};
        // The remainders mix avatars and states, so that neighbouring rows differ. Avatars stay
        // within 1 to 24: friend 23 gets 24, and friend 24 gets 1 again.
        for (int id = 1; id <= kFriends; ++id)
            friends.Add({.Name = "بازیکن " + std::to_string(id),
                         .Avatar = std::to_string(1 + id % kAvatars),
                         .State = social::tabItemStateType(id % kStates),
                         .UserId = id});
        auto& column = *tab.FindBelow<social::SocialColumn>();
        column.Show({friends});

        std::vector<std::uint32_t> pixels(1080 * 1920);
        const auto scrollBy = [&](double distance) {
            tab.FindBelow<ui::ListView>()->Content().rect.position.y += distance;
            loop.Frame();
            engine::Painter painter(pixels.data(), 1080, 1920, 1080 * 4, 1);
            engine::DrawWorld(painter);
            engine::TrimRasters(engine::RoomForRasters(1080, 1920));
        };
        // This untimed step builds and draws the first rows, so that their cost stays out of the
        // figures below.
        scrollBy(0);
        Measure("scrolled, a screen a second", [&] { scrollBy(25.3); }, 600);
        Measure("flung, a new row in every frame", [&] { scrollBy(142.3); }, 600);
        // Passes the same section that Show received, so the time is what the column needs to take
        // in a list equal to its own.
        Measure("a refresh that changes nothing", [&] { column.Update({friends}); });
    }
};

}  // namespace bench

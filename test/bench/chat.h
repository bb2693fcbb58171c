/*
 * Loads a long conversation into the chat preview and times it at rest, while it scrolls back, and
 * while new messages pour in. One loop, world and pixel buffer serve all the steps, and each step
 * goes on from the position where the last one left the list. The scrolling steps draw every
 * frame, whereas the floods time only the receiving and the loop.
 */
#pragma once
#include "engine/kernel/world.h"
#include "social/clans/chat/popup_chat_preview.h"
#include "test/bench/measure.h"

namespace bench {

/// A conversation of 10,000 messages at 1080 x 1920, scrolled back page after page. The goal is under 4 ms a frame.
struct Chat {
    static void Run() {
        std::puts("A chat of 10,000 messages (ms a frame)");
        engine::Screen::Resize(1080, 1920);
        engine::Loop loop;
        engine::World world;
        foundation::ServiceLocator::Init();
        engine::Node& screen = world.Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
        auto& preview = engine::Templates::Build<social::clans::Popup_ChatPreview>(screen).Setup(10'000);
        preview.latency = 0;
        auto history = preview.server.Messages();
        for (auto& message : history)  // no two texts alike, or the text caches would do the work
            if (auto* text = message.AsText())
                message.Content = chat::TextChatContent(text->Text + " " + message.ServerMessageId->Value);
        // Handed back before the loop first runs, so that no frame is made with the old texts.
        preview.server.Seed(history);
        loop.Run(1);

        auto& list = *screen.FindBelow<chat::ChatMessageListVornView>();
        engine::Node& content = *list.GetNode().FindBelow<engine::ScrollView>()->content;
        std::vector<std::uint32_t> pixels(1080 * 1920);
        const auto scrollBy = [&](double distance) {
            // Subtracts, because this list starts at its newest message and scrolls back towards
            // the older ones.
            content.rect.position.y -= distance;
            loop.Frame();
            engine::Painter painter(pixels.data(), 1080, 1920, 1080 * 4, 1);
            engine::DrawWorld(painter);
            engine::TrimRasters(engine::RoomForRasters(1080, 1920));
        };
        const auto measure = [&](const char* name, double distance, int frames) {
            std::vector<double> took;
            for (int i = 0; i < frames; ++i)
                took.push_back(ProcessorTime([&] { scrollBy(distance); }));
            Report(name, took);
            // The maximum is returned because Report would hide it: of 900 sorted times it prints
            // those at 450 and 810, and 89 more lie beyond the second.
            return std::ranges::max(took);
        };
        // Draws once untimed, so that the cost of the first drawing does not fall into the figures
        // at rest.
        scrollBy(0);
        measure("at rest", 0, 200);
        const double slowest = measure("scrolled, a screen a second", 25.3, 900);
        measure("flung, a new row in every frame", 142.3, 600);
        std::printf("  %-44s %8.3f\n", "the slowest, in which a page arrives", slowest);
        std::printf("  %-44s %8zu\n", "rows held", list.Rows().size());

        int said = 0;
        const auto flood = [&](const char* name, int messages, int frames) {
            std::vector<double> took;
            for (int i = 0; i < frames; ++i)
                took.push_back(ProcessorTime([&] {
                    for (int message = 0; message < messages; ++message)
                        preview.Receive("flood " + std::to_string(++said));
                    loop.Frame();
                }));
            Report(name, took);
        };
        // Returns to the newest messages and lets the list settle, so that the flood arrives where
        // its rows are seen.
        list.ScrollToBottomClicked.Raise();
        loop.Run(2);
        flood("250 new messages a second, for 10 s", 4, 600);
        flood("500 new messages at once", 500, 3);
        // The two floods send 4 * 600 + 500 * 3 = 3900 messages, so a list that has followed them
        // to the end prints "flood 3900" here.
        std::printf("  %-44s %8s\n", "the lowest row", list.Rows().back()->Item().Text.c_str());
    }
};

}  // namespace bench

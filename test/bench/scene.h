/*
 * Times the loop on two worlds: 10,000 bare components, then a list of 300 rows under nested
 * layout groups. The list is timed unchanged, with one label altered per frame, with the whole
 * layout rebuilt, and for a hit test at a point. These cases share one list, so they run on the
 * state the earlier ones left.
 */
#pragma once
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "test/bench/measure.h"

namespace bench {

/// What the frame loop, layouts and touches cost when many objects live.
class Scene {
public:
    static void Run() {
        engine::Loop loop;
        engine::World world;
        std::puts("Scene (ms)");
        struct Counter : engine::Component {
            double passed = 0;
            void OnFrame(double seconds) override { passed += seconds; }
        };
        for (int i = 0; i < 10000; ++i)
            world.Root().AddChild("object").Add<Counter>();
        Measure("10,000 components updated", [&] { loop.Frame(); }, 300);
        world.Clear();

        engine::Node& list = world.Root().AddChild("Screen").Add<engine::Canvas>().GetNode().AddChild("List");
        list.Add<engine::VerticalGroup>();
        list.Add<engine::SizeFitter>().height = engine::SizeFitter::Fit::Preferred;
        engine::Label* first = nullptr;
        for (int i = 0; i < 300; ++i) {
            engine::Node& row = list.AddChild("Row");
            row.Add<engine::Panel>();
            row.Add<engine::HorizontalGroup>();
            // Three panels and two labels a row, so 900 panels and 600 labels in the cells.
            for (int k = 0; k < 5; ++k) {
                engine::Node& cell = row.AddChild("Cell");
                if (k < 3) {
                    cell.Add<engine::Panel>();
                    continue;
                }
                engine::Label& label = cell.Add<engine::Label>();
                label.SetText("ردیف " + std::to_string(i));
                if (!first) first = &label;
            }
        }
        // Settles the new layout first, so that the next case sees nothing changed.
        loop.Frame();
        Measure("300 rows in layouts, nothing changed", [&] { loop.Frame(); }, 300);
        int count = 0;
        Measure(
            "one text in them changed",
            [&] {
                // The length runs 2, 3, ... 7, 1, 2, so the text differs from that of the frame
                // before.
                first->SetText(std::string(std::size_t(++count % 7 + 1), 'x'));
                loop.Frame();
            },
            300);
        Measure("the rows all measured anew", [&] { engine::Layout::Rebuild(list); });
        Measure("what a finger touches among them", [&] { engine::GraphicAt({540, 960}); }, 300);
    }
};

}  // namespace bench

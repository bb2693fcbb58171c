#include "engine/app/script.h"
#include "social/lists/create_tab_component.h"
#include "test/support/home_test.h"

using namespace engine;
using enum ui::Identifiers::CreateTab;

namespace {

struct FirstVisit : test::HomeTest {};

/// How much of it shows, from 0 to 1.
double ShareOnScreen(const Node& row) {
    const auto isOnScreen = [](auto* graphic) { return graphic->OnScreen(); };
    if (std::ranges::none_of(row.FindAll<Graphic>(), isOnScreen)) return 0;
    const auto* group = row.Find<CanvasGroup>();
    return group ? group->alpha : 1;
}

TEST_F(FirstVisit, RowsThatAreComingDoNotVanishAgain) {
    ComeHome();
    for (auto [button, tab] : {std::pair{"Bar/Background/Friends", Friends},
                               {"Bar/Background/Chat", Groups},
                               {"Bar/Background/Friends", Friends}}) {
        Pointer::Tap(*FindNodes(button).at(0));
        const auto& column = *social::CreateTabComponent::Find(tab)->column;
        std::map<const Node*, double> shares;
        for (int frame = 0; frame < 90; ++frame) {
            test::RunFor(1.0 / 60);
            for (auto* row : column.BuiltRows()) {
                double& share = shares[&row->GetNode()];
                const double before = std::exchange(share, ShareOnScreen(row->GetNode()));
                EXPECT_GE(share, before) << button << ", frame " << frame;
            }
        }
        EXPECT_FALSE(shares.empty()) << button;
    }
}

}  // namespace

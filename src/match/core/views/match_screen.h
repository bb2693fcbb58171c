#pragma once
#include <typeindex>

#include "engine/kernel/template.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// The match's screen: the places where features put their views, and the factory that makes these. A view's class
/// names its place, unless whoever makes it gives another:
///
///     class HeaderTitleView final : public VornView {
///         static constexpr auto place = &MatchScreen::headerTitle;
///
///     screen->GetOrCreate<HeaderTitleView>().SetTitle(text);
class MatchScreen final : public engine::Component {
public:
    static const engine::TypeOf<MatchScreen> type;

    // From the back to the front.
    engine::Ref<engine::Node> sponsor;    // a sponsor's plate, below the table's texts
    engine::Ref<engine::Node> table;      // on the felt, below the players' hands: cards, what is said to all
    engine::Ref<engine::Node> pings;      // over the seats, below what players say there
    engine::Ref<engine::Node> header;     // the strip at the top
    engine::Ref<engine::Node> panel;      // between the table and the footer: chat, notes
    engine::Ref<engine::Node> footer;     // the band at the bottom
    engine::Ref<engine::Node> effects;    // flies over all seats
    engine::Ref<engine::Node> announcer;  // fills the screen between two phases
    engine::Ref<engine::Node> popups;
    engine::Ref<engine::Node> overlay;  // lies over everything: loading, toasts

    /// Where the table's texts lie, seen from the middle of `table`. What flies goes around them.
    static constexpr engine::Area kTexts{-240, -220, 480, 250};

    template <class V> V& Create() { return Create<V>(*(this->*V::place)); }
    template <class V> V& Create(engine::Node& place) { return engine::Templates::Build<V>(place); }
    /// The one view of its class; a new one if the last has ended, or is on its way to.
    template <class V> V& GetOrCreate() {
        auto& made = made_[typeid(V)];
        auto* view = static_cast<V*>(made.Get());
        if constexpr (requires { view->IsClosing(); })
            if (view && view->IsClosing()) view = nullptr;
        if (!view) made = view = &Create<V>();
        return *view;
    }

    /// Takes the room below the table, once, for who has no dialogs by night: a player's would cover the lower seats.
    void LengthenTable(double byUnits);

private:
    std::vector<engine::Ref<engine::Node>> tableParts;
    bool isTableLong_ = false;
    std::map<std::type_index, engine::Ref<VornView>> made_;
};

}  // namespace match

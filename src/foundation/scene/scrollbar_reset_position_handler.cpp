/*
 * Registers both reset components and holds the coroutine they share; they differ in the direction
 * that ScrollToStart sets.
 */
#include "foundation/scene/scrollbar_reset_position_handler.h"

namespace foundation {

const engine::TypeOf<ScrollbarResetPositionHandler> ScrollbarResetPositionHandler::type{
    "ScrollbarResetPositionHandler",
    {engine::Field("scrollRect", &ScrollbarResetPositionHandler::scrollRect),
     engine::Operation("ResetScrollPosition", &ScrollbarResetPositionHandler::ResetScrollPosition)}};

// The base entry brings in scrollRect and ResetScrollPosition, so neither is listed again.
const engine::TypeOf<ScrollbarResetPositionHorizentallyHandler> ScrollbarResetPositionHorizentallyHandler::type{
    "ScrollbarResetPositionHorizentallyHandler", {engine::Base<ScrollbarResetPositionHandler>()}};

/// The second reset catches content that was laid out late.
engine::Task<> ScrollbarResetPositionHandler::ResetTwice() {
    for (int reset = 0; reset < 2; ++reset) {
        co_await engine::EndOfFrame();
        co_await engine::EndOfFrame();
        // Checked after each wait, since the view may be gone by then.
        if (scrollRect) ScrollToStart(*scrollRect);
    }
}

}  // namespace foundation

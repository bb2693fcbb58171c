/*
 * Makes pages from templates and keeps the books on what shows: the open popups, newest first, and
 * one current state above a history of state types. Popups and states both come from Make and
 * enter the books only once it gives a page; OnOpenState then tells the listeners. Closing takes a
 * page out of the books first and destroys its node after a delay, so a page may still show when
 * it no longer counts as open. References to pages can go empty, which is why the popup list is
 * pruned before the top popup is looked up.
 */
#include "foundation/screens/popup_and_state_manager.h"

#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "engine/view/pointer.h"
#include "foundation/screens/back_key.h"
#include "foundation/screens/unused_back_press.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

// Looks for a canvas once a frame and moves the page there when one exists. Until then the page
// stays under the world's root, where Make put it.
engine::Task<> Attach(Page& page, GeneralPurposePopupAndStateManager& manager) {
    while (!manager.canvas)
        co_await engine::NextFrame();
    page.GetNode().MoveTo(*manager.canvas);
}

}  // namespace

GeneralPurposePopupAndStateManager* GeneralPurposePopupAndStateManager::Instance() {
    static engine::Ref<GeneralPurposePopupAndStateManager> instance;
    // Searches again whenever the kept reference is empty, so a manager made after the first call
    // is still found. Until there is one, the result is null.
    if (!instance) instance = engine::World::Get().Find<GeneralPurposePopupAndStateManager>();
    return instance.Get();
}

AbstractGameSpecificPopupAndStateManager& Popups() {
    if (auto* manager = PrimitiveGameManager::PopupAndStateManagerInstance()) return *manager;
    throw std::runtime_error("there is no popup and state manager yet");
}

void GeneralPurposePopupAndStateManager::OnCreate() {
    engine::World::Get().sceneLoaded.Add(this, [this](std::string scene) { OnSceneLoaded(scene); });
    engine::Keyboard::backPressed.Add(this, [this] { OnBackKey(); });
}

void GeneralPurposePopupAndStateManager::OnSceneLoaded(const std::string&) {
    // The current state and its history are left as they are; only popups, open or waiting, go
    // with the scene.
    ForgetPopups();
    ClearPopupQueue();
}

void GeneralPurposePopupAndStateManager::OnBackKey() {
    auto& others = BackKey::Get();
    // One press is used once, in a fixed order: handlers over popups, the top popup, handlers of
    // the screen, the current state. UnusedBackPress is raised only when all of these are absent
    // or decline.
    if (others.Press(BackKey::Layer::OverPopups)) return;
    if (Page* popup = CurrentPopup())
        popup->Back();
    else if (others.Press(BackKey::Layer::Screen))
        return;
    else if (currentState_)
        currentState_->Back();
    else
        Raise(UnusedBackPress(), this);
}

Page* GeneralPurposePopupAndStateManager::Make(const engine::Type& type, engine::Node* parent) {
    const std::string name = type.ShortName();
    engine::Node* node = nullptr;
    try {
        node = &engine::Templates::Build(engine::Templates::NameFor(type), parent   ? *parent
                                                                           : canvas ? *canvas
                                                                                    : engine::World::Get().Root());
    } catch (const std::exception& e) {
        engine::errorLog("GameManager could not find " + name + ": " + e.what());
        return nullptr;
    }
    Page* page = node->Find<Page>();
    // The template was found by name alone, so the class of its page is checked here. Callers cast
    // the result with static_cast and rely on this check.
    if (page && page->GetType() && page->GetType()->Is(type)) {
        node->name = name;
        // Make can't wait for a canvas, so the move runs on as a task of its own. A page with a
        // named parent stays where it is.
        if (!parent && !canvas) Attach(*page, *this).Forget();
        return page;
    }
    engine::errorLog("GameManager: instantiated prefab '" + name + "' has no component of type " + name);
    node->Destroy();
    return nullptr;
}

Page* GeneralPurposePopupAndStateManager::OpenPopupUntyped(const engine::Type& type, engine::Node* parent) {
    if (!type.Is(Page::type)) throw std::invalid_argument(type.ShortName() + " must inherit from Page");
    Page* popup = Make(type, parent);
    if (!popup) return nullptr;
    // Entered before the event, so a listener that asks for the current popup gets this one.
    // Listeners run before the caller has received the popup and set it up.
    guiStack_.insert(guiStack_.begin(), popup);
    OnOpenState.Raise(popup);
    return popup;
}

bool GeneralPurposePopupAndStateManager::ClosePopup(Page* popup, double delay) {
    auto place = std::find(guiStack_.begin(), guiStack_.end(), popup);
    if (!popup || place == guiStack_.end()) return false;
    // From here the popup no longer counts as open, even while its node lives on, so a queued
    // popup can open over it.
    guiStack_.erase(place);
    // A negative delay asks the popup: -1 takes what PreClose gives, while 0.5 destroys the node
    // after half a second without calling PreClose.
    popup->GetNode().Destroy(delay < 0 ? popup->PreClose() : delay);
    return true;
}

void GeneralPurposePopupAndStateManager::CloseAllPopups(double delay) {
    LogWarning("closing all popups");
    ClearPopupQueue();
    // Goes through a copy, as ClosePopup erases from the list itself.
    for (auto& popup : std::vector(guiStack_))
        if (popup) {
            // Handed over in the field, since ClosePopup without a delay takes its time from
            // PreClose.
            popup->preCloseDelay = delay;
            ClosePopup(popup.Get());
        }
}

void GeneralPurposePopupAndStateManager::CloseAllClosablePopup(double delay) {
    LogWarning("closing all closable popups");
    // Unlike CloseAllPopups, this keeps the queue, so a waiting popup can open once no other is
    // left.
    for (auto& popup : std::vector(guiStack_))
        if (popup && popup->canForceClose) {
            popup->preCloseDelay = delay;
            ClosePopup(popup.Get());
        }
}

Page* GeneralPurposePopupAndStateManager::CurrentPopup() {
    // An empty reference at the front would otherwise hide a live popup beneath it.
    Prune();
    return guiStack_.empty() ? nullptr : guiStack_.front().Get();
}

bool GeneralPurposePopupAndStateManager::IsPopupOpen(const engine::Type& popup) {
    Prune();
    return std::any_of(guiStack_.begin(), guiStack_.end(), [&](auto& page) { return page->GetType()->Is(popup); });
}

void GeneralPurposePopupAndStateManager::EndCurrentState() {
    if (currentState_) currentState_->GetNode().Destroy(currentState_->PreClose());
    currentState_ = nullptr;
}

Page* GeneralPurposePopupAndStateManager::OpenStateUntyped(const engine::Type& type) {
    if (!type.Is(Page::type)) throw std::invalid_argument(type.ShortName() + " must inherit from Page");
    Page* state = Make(type, nullptr);
    if (!state) return nullptr;
    // The old state ends only after the new one is made, so a failed Make leaves both the state
    // and the history untouched.
    EndCurrentState();
    stateStack_.insert(stateStack_.begin(), &type);
    currentState_ = state;
    OnOpenState.Raise(state);
    return state;
}

Page* GeneralPurposePopupAndStateManager::CloseState() {
    if (stateStack_.size() < 2) return CurrentState();
    CloseStateWithoutOpeningOther();
    // The history holds types, not pages, so the earlier state is built anew: closing C in C, B, A
    // leaves B, A and makes a fresh B.
    currentState_ = Make(*stateStack_.front(), nullptr);
    return CurrentState();
}

void GeneralPurposePopupAndStateManager::CloseStateWithoutOpeningOther() {
    if (stateStack_.empty()) return;
    stateStack_.erase(stateStack_.begin());
    EndCurrentState();
}

void GeneralPurposePopupAndStateManager::Back(Page* page) {
    // A popup that was closed before changes nothing below it.
    if (!ClosePopup(page) && page && page == CurrentState()) CloseState();
    // Raised even when nothing was closed. A remaining popup comes before the state, and the page
    // is null when there is neither.
    OnBackButton.Raise(CurrentPopup() ? CurrentPopup() : CurrentState());
}

}  // namespace foundation

#pragma once
#include "foundation/screens/page.h"
#include "foundation/screens/queued_popups.h"
#include "foundation/services/event_manager.h"

namespace foundation {

/// Opens and closes the game's pages. There is one state at a time, with a history to go back through, and any number
/// of popups over it. Each is made from the template named like its class.
///
///     if (auto* rate = Popups().OpenPopup<Popup_RateApp>()) rate->Setup(stars);
///
///     // Or when the player is free; set up only if this object still lives then:
///     const auto setup = [this](Popup_RateApp& rate) { rate.Setup(stars_); };
///     Popups().EnqueuePopup<Popup_RateApp>(PopupQueuePriority::RateApp, {this, setup});
class GeneralPurposePopupAndStateManager : public PrimitiveGameManager, public QueuedPopups {
public:
    static GeneralPurposePopupAndStateManager* Instance();

    /// Opens a popup on top and gives it back for its set-up; null, and a logged error, when there is no template for
    /// it.
    template <class T> T* OpenPopup() { return static_cast<T*>(OpenPopupUntyped(T::type)); }
    /// The same, and raises an event first.
    template <class T> T* OpenPopup(const GameEvent& event) {
        Raise(event, this);
        return OpenPopup<T>();
    }
    template <class T> T* OpenPopupInParent(engine::Node& parent) {
        return static_cast<T*>(OpenPopupUntyped(T::type, &parent));
    }
    /// Throws when the class is no Page.
    Page* OpenPopupUntyped(const engine::Type& popup, engine::Node* parent = nullptr);

    /// The set-up of a queued popup. Unlike a plain callback, an empty one does not count as one whose owner is gone.
    template <class T> struct OnOpened : engine::Callback<void(T&)> {
        using Callback = engine::Callback<void(T&)>;
        using Callback::Callback;
        OnOpened() : Callback([](T&) {}) {}
        OnOpened(Callback callback) : Callback(std::move(callback)) {}
    };
    /// Opens the popup when its turn comes and hands it to `onOpened`. A unique one is dropped when one of its class
    /// waits or is open. A popup whose set-up belongs to an object that has ended is dropped too.
    template <class T>
    void EnqueuePopup(int priority, OnOpened<T> onOpened = {}, bool unique = false, std::string group = "") {
        EnqueuePopupRequest(
            T::type, priority, [this, onOpened] { return OpenQueued(T::type, onOpened); }, unique, std::move(group));
    }
    void EnqueuePopup(const engine::Type& popup, int priority, OnOpened<Page> onOpened = {}, bool unique = false,
                      std::string group = "") {
        EnqueuePopupRequest(
            popup, priority, [this, &popup, onOpened] { return OpenQueued(popup, onOpened); }, unique,
            std::move(group));
    }

    /// Takes the popup from the stack; it shows for `delay` more seconds, or as long as it asks for. False when it
    /// isn't open.
    bool ClosePopup(Page* popup, double delay = -1);
    void CloseAllPopups(double delay = 0);         // and forgets those that wait
    void CloseAllClosablePopup(double delay = 0);  // those that allow it

    Page* CurrentPopup();                                                           // the top one, or null
    const std::vector<engine::Ref<Page>>& OpenPopups() const { return guiStack_; }  // newest first
    std::size_t GetOpenPopupCount() const { return guiStack_.size(); }
    /// The newest open popup that is a T, or null.
    template <class T> T* GetPopup() const {
        for (auto& page : guiStack_)
            if (auto* found = dynamic_cast<T*>(page.Get())) return found;
        return nullptr;
    }

    /// Opens a state in place of the current one.
    template <class T> T* OpenState() { return static_cast<T*>(OpenStateUntyped(T::type)); }
    Page* OpenStateUntyped(const engine::Type& state);
    /// Goes back to the state before, if there is one, and gives the state that shows now.
    Page* CloseState();
    void CloseStateWithoutOpeningOther();
    Page* CurrentState() const { return currentState_.Get(); }
    bool IsEmpty() { return !CurrentState() && !CurrentPopup() && stateStack_.empty(); }

    /// The way of every Page::Close: closes the popup, or goes back from the current state.
    void Back(Page* page);
    engine::Event<Page*> OnBackButton;  // after it, with the page that shows now
    engine::Event<Page*> OnOpenState;   // a popup or a state was opened

    /// Where pages go that name no parent: the scene's canvas for popups. Pages opened before there is one wait for it.
    engine::Ref<engine::Node> canvas;

    void OnCreate() override;  // what derives from this calls it too
    void AfterFrame(double) override {
        if (HasQueuedPopups()) TryOpenNextQueuedPopup();
    }

protected:
    /// After each scene load: the old scene took its popups with it.
    virtual void OnSceneLoaded(const std::string& scene);
    void ForgetPopups() { guiStack_.clear(); }

private:
    template <class T> bool OpenQueued(const engine::Type& type, const OnOpened<T>& onOpened) {
        T* popup = onOpened.Alive() ? static_cast<T*>(OpenPopupUntyped(type)) : nullptr;
        if (popup) engine::Guarded("popup set-up", [&] { onOpened(*popup); });
        return popup != nullptr;
    }
    bool AnyPopupOpen() override { return CurrentPopup() != nullptr; }
    bool IsPopupOpen(const engine::Type& popup) override;
    Page* Make(const engine::Type& page, engine::Node* parent);
    void EndCurrentState();
    void OnBackKey();
    void Prune() {
        std::erase_if(guiStack_, [](auto& page) { return !page; });
    }

    std::vector<engine::Ref<Page>> guiStack_;  // newest first
    engine::Ref<Page> currentState_;
    std::vector<const engine::Type*> stateStack_;  // newest first
};

/// The form that the game derives its manager from.
class AbstractGameSpecificPopupAndStateManager : public GeneralPurposePopupAndStateManager {};

/// The game's popup and state manager; throws when there is none yet.
AbstractGameSpecificPopupAndStateManager& Popups();

}  // namespace foundation

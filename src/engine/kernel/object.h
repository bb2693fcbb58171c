#pragma once
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

namespace engine {

std::string TypeName(const std::type_info& type);

/// Thrown when a handle is used whose object is gone. Dispatch loops catch and log it.
struct NullReference : std::runtime_error {
    explicit NullReference(const std::type_info& type);
};

/// Tells whether an object is still alive. May be copied on any thread, but checked only on the main thread.
struct LifeMark {
    std::uint32_t slot = 0, generation = 0;
    static constinit std::vector<std::uint32_t> generations;  // of each slot; grows by one when its object dies
    bool Alive() const { return generation != 0 && generations[slot] == generation; }
    bool operator==(const LifeMark&) const = default;
};

/// Appends to a list of weak entries; a full list first drops the dead ones, so it stays short.
template <class T, class F> void AddPruned(std::vector<T>& list, T item, F alive) {
    if (list.size() == list.capacity()) {
        std::erase_if(list, [&](auto& x) { return !alive(x); });
        list.reserve(2 * list.size() + 2);
    }
    list.push_back(std::move(item));
}

/// Base of everything that handles, callbacks and routines may point to.
/// Made with Make<T>(), which returns its only owner.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// Ends the object's life: handles read null, callbacks are dropped, and dependent routines and lifetimes end too.
    /// The memory stays valid until the end of the frame, so code that is still running inside the object is safe.
    void Retire();
    bool Alive() const { return life_.Alive(); }
    LifeMark Life() const { return life_; }

    /// `other` ends when this object ends; at once if it already has.
    void AddDependent(Object& other);

protected:
    virtual void OnRetire() {}
    virtual void Free() { delete this; }
    void Revive();  // starts a new life; old handles stay null

private:
    friend struct Bury;
    friend void FreeBuried();
    struct Dependent {
        Object* object;
        LifeMark life;
    };
    LifeMark life_;
    std::vector<Dependent> dependents_;
};

/// The deleter of Own: retires an object now and frees it at the end of the frame.
struct Bury {
    static void Push(Object& object);
    template <class T> void operator()(T* object) const {
        if constexpr (std::is_base_of_v<Object, T>)
            Push(*object);
        else
            Push(dynamic_cast<Object&>(*object));
    }
};
void FreeBuried();

template <class T> using Own = std::unique_ptr<T, Bury>;
template <class T, class... A> Own<T> Make(A&&... args) { return Own<T>(new T(std::forward<A>(args)...)); }

/// Weak handle to an object, or to any interface that an object implements. Reads as null once the object is gone.
template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U> requires std::is_convertible_v<U*, T*>
    Ref(U* object) : object_(object) {
        if (!object) return;
        if constexpr (std::is_base_of_v<Object, U>)
            life_ = object->Life();
        else
            life_ = dynamic_cast<const Object&>(*object).Life();
    }
    template <class U> requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& o) : object_(o.object_), life_(o.life_) {}

    T* Get() const { return life_.Alive() ? object_ : nullptr; }
    LifeMark Life() const { return life_; }
    explicit operator bool() const { return life_.Alive(); }
    T* operator->() const {
        if (!life_.Alive()) throw NullReference(typeid(T));
        return object_;
    }
    T& operator*() const { return *operator->(); }
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    template <class U> friend class Ref;
    T* object_ = nullptr;
    LifeMark life_;
};

/// A scope within an object's life, to which callbacks and routines can be bound. End() drops them all.
class Lifetime final : public Object {
public:
    explicit Lifetime(Object* parent) : parent_(parent) { parent->AddDependent(*this); }
    ~Lifetime() override { Retire(); }
    void End() {
        Retire();
        Revive();
        if (parent_->Alive())
            parent_->AddDependent(*this);
        else
            Retire();
    }

private:
    Object* parent_;
};

}  // namespace engine

#pragma once

namespace shop {

/// The base of a family whose members are told apart by their class: items, costs, results, events.
///
///     if (auto* failure = result->As<PurchaseFailedResult>()) Show(failure->message);
struct Polymorphic {
    virtual ~Polymorphic() = default;

    /// This object if it is a T or derives from T, else null.
    template <class T> const T* As() const { return dynamic_cast<const T*>(this); }
    template <class T> T* As() { return dynamic_cast<T*>(this); }
    template <class T> bool Is() const { return As<T>() != nullptr; }
};

}  // namespace shop

#pragma once
#include <map>

#include "engine/kernel/enums.h"
#include "engine/kernel/json.h"
#include "engine/kernel/node.h"

namespace engine {

/// Maps the objects of a tree that is copied to their copies.
using Copies = std::map<const Object*, Object*>;

// How one field is read from a template. Add an overload for a type of your own, beside that type.
inline void Read(const Json& from, bool& to, Node&) { to = from.Bool(); }
inline void Read(const Json& from, int& to, Node&) { to = int(from.Int()); }
inline void Read(const Json& from, std::int64_t& to, Node&) { to = from.Int(); }
inline void Read(const Json& from, float& to, Node&) { to = float(from.Number()); }
inline void Read(const Json& from, double& to, Node&) { to = from.Number(); }
inline void Read(const Json& from, std::string& to, Node&) { to = from.String(); }
void Read(const Json& from, Vec2& to, Node& at);
template <class E> requires std::is_enum_v<E>
void Read(const Json& from, E& to, Node&) {
    std::string name = from.String();
    if (!name.empty() && name[0] >= 'a' && name[0] <= 'z') name[0] = char(name[0] - 32);  // "center" reads as Center
    auto value = EnumValue<E>(name);
    if (!value) value = EnumValue<E>(from.String());
    if (!value) throw std::runtime_error("'" + from.String() + "' is none of its values");
    to = *value;
}

/// References are paths from the node that holds the component; null leaves one empty on purpose.
template <class T> void Read(const Json& from, Ref<T>& to, Node& at) {
    if (from.IsNull()) {
        to = nullptr;
        return;
    }
    Node& node = at.At(from.String());
    if constexpr (std::is_same_v<T, Node>)
        to = &node;
    else if (T* found = node.Find<T>())
        to = found;
    else
        throw std::runtime_error("node '" + node.Path() + "' has no " + TypeName(typeid(T)));
}
template <class T> void Read(const Json& from, std::vector<T>& to, Node& at) {
    to.clear();
    for (auto& item : from.Items())
        Read(item, to.emplace_back(), at);
}

template <class T> void CopyField(const T& from, T& to, const Copies&) { to = from; }
template <class T> void CopyField(const Ref<T>& from, Ref<T>& to, const Copies& copies) {
    auto copy = copies.find(dynamic_cast<const Object*>(from.Get()));
    to = copy == copies.end() ? from : Ref<T>(dynamic_cast<T*>(copy->second));
}
template <class T> void CopyField(const std::vector<Ref<T>>& from, std::vector<Ref<T>>& to, const Copies& copies) {
    to.resize(from.size());
    for (std::size_t i = 0; i < from.size(); ++i)
        CopyField(from[i], to[i], copies);
}

/// What a field refers to: a component class, a plain node, or nothing.
struct Wanted {
    const Type* type = nullptr;
    bool node = false, list = false;
};
template <class M> struct WantedBy {
    static Wanted Get() { return {}; }
};
template <class T> struct WantedBy<Ref<T>> {
    static Wanted Get() {
        if constexpr (std::is_same_v<T, Node>)
            return {.node = true};
        else if constexpr (requires { requires std::is_same_v<decltype(T::type), const TypeOf<T>>; })
            return {.type = &T::type};
        else
            return {};
    }
};
template <class T> struct WantedBy<std::vector<Ref<T>>> {
    static Wanted Get() {
        Wanted w = WantedBy<Ref<T>>::Get();
        w.list = true;
        return w;
    }
};

/// A named field. One class per kind of field, not per owner, to keep thousands of declarations small.
class FieldInfo {
public:
    FieldInfo(const char* name, bool required) : name(name), required(required) {}
    virtual ~FieldInfo() = default;
    virtual void Set(Component& target, const Json& from) const = 0;
    virtual void Copy(const Component& from, Component& to, const Copies& copies) const = 0;
    virtual Wanted Wants() const = 0;
    const char* name;
    bool required;
};
template <class M> class FieldOf : public FieldInfo {
public:
    FieldOf(const char* name, bool required, M Component::* member) : FieldInfo(name, required), member_(member) {}
    void Set(Component& target, const Json& from) const override { Read(from, target.*member_, target.GetNode()); }
    void Copy(const Component& from, Component& to, const Copies& copies) const override {
        CopyField(from.*member_, to.*member_, copies);
    }
    Wanted Wants() const override { return WantedBy<M>::Get(); }

private:
    M Component::* member_;
};
struct OperationInfo {
    const char* name;
    void (Component::*run)();
};

/// One entry of a declaration: a base class, a field or an operation.
struct Part {
    const class Type* base = nullptr;
    std::shared_ptr<const FieldInfo> field = nullptr;
    OperationInfo operation = {};
};
template <class M> constexpr bool kIsRef = false;
template <class T> constexpr bool kIsRef<Ref<T>> = true;
template <class M> Part MakeField(const char* name, bool required, M Component::* member) {
    return {.field = std::make_shared<FieldOf<M>>(name, required, member)};
}

template <class B> Part Base() { return {.base = &B::type}; }
/// A reference must be set by every template, unless it is Optional.
template <class M, class C> Part Field(const char* name, M C::* member) {
    return MakeField<M>(name, kIsRef<M>, static_cast<M Component::*>(member));
}
template <class M, class C> Part Optional(const char* name, M C::* member) {
    return MakeField<M>(name, false, static_cast<M Component::*>(member));
}
template <class C> Part Operation(const char* name, void (C::*run)()) {
    return {.operation = {name, static_cast<void (Component::*)()>(run)}};
}

/// A class's reflection data: its name, base, fields and operations.
class Type {
public:
    /// By full name ("Game.Popups.Popup_Confirm") first, then by short name if that is unique; else null.
    static const Type* Find(std::string_view name);
    /// Every class with that short name.
    static std::vector<const Type*> FindAll(std::string_view shortName);
    static const std::vector<const Type*>& All();

    const FieldInfo* FindField(std::string_view field) const;
    const OperationInfo* FindOperation(std::string_view operation) const;
    void Run(Component& target, std::string_view operation) const;  // throws when the class has no such operation
    bool Is(const Type& other) const {
        for (auto* t = this; t; t = t->base)
            if (t == &other) return true;
        return false;
    }
    std::string ShortName() const { return fullName.substr(fullName.rfind('.') + 1); }
    /// Its own fields and its bases', the bases' first.
    std::vector<const FieldInfo*> AllFields() const;

    std::string fullName;
    const Type* base = nullptr;
    std::vector<std::shared_ptr<const FieldInfo>> fields;
    std::vector<OperationInfo> operations;
    Component& (*add)(Node&);  // null for an abstract class

protected:
    Type(const char* name, Component& (*add)(Node&), std::initializer_list<Part> parts);
};

/// The declaration of one class:
///
///     const engine::TypeOf<X> X::type{"Game.X", {engine::Field("title", &X::title_)}};
template <class T> class TypeOf : public Type {
public:
    TypeOf(const char* name, std::initializer_list<Part> parts) : Type(name, Maker(), parts) {}

private:
    static constexpr auto Maker() -> Component& (*)(Node&) {
        if constexpr (std::is_abstract_v<T>)
            return nullptr;
        else
            return [](Node& node) -> Component& { return node.Add<T>(); };
    }
};

/// Runs the named operation of the nearest component at or above `from` that has one; throws when none has.
/// "Popup_Confirm.Close" asks for that class.
void RunOperation(Node& from, std::string_view operation);

}  // namespace engine

#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/type.h"

namespace ui {

/// The data of a call that needs none.
struct Empty {};

/// A component was run with an identifier for which it has no action: a fault in a template or in its caller.
struct MissingVariant : std::logic_error {
    using logic_error::logic_error;
};

/// What all `FacadeComponent`s share. Name it as the base in a component's type, which gives its buttons
/// `"click": "Execute"`.
class ComponentAbstract : public engine::Component {
public:
    static const engine::TypeOf<ComponentAbstract> type;

    /// Runs the action with the data of the last call. A failure is logged and goes to `HandleException`, not to the
    /// caller; only `MissingVariant` does.
    void Execute();

protected:
    virtual void Operation() = 0;
    /// What the player sees of a failure.
    virtual void HandleException(const std::exception&) {}

    /// The name in the log: the class's name without "Component" and "Service".
    virtual std::string ServiceName() const;
    [[noreturn]] void ThrowMissingVariant(const std::string& variant) const;
};

/// An action of the social and group screens, placed on a node together with the fields that it needs. A kind of action
/// is a class, and each variant with fields of its own is a subclass, which the template picks by naming it.
///
///     class CreateTab_Friends final : public CreateTabComponent { void Operation() override; };
///     World::Get().Find<CreateTab_Friends>()->Execute({.onFinished = ...});
template <class Dto = Empty> class FacadeComponent : public ComponentAbstract {
public:
    Dto dto{};  // of the last call

    using ComponentAbstract::Execute;
    void Execute(Dto data) {
        dto = std::move(data);
        Execute();
    }
};

/// The same for variants that share their fields, or that code chooses between. `Operation` switches on `identifier`,
/// an enumeration of `Identifiers`, and calls `FailForIdentifier` by default.
template <class Identifier, class Dto = Empty> class SwitchedFacadeComponent : public FacadeComponent<Dto> {
public:
    Identifier identifier = Identifier::Null;

    /// Runs `{"identifier": "editname", "dto": {...}}`. The name's case is ignored; what is left out stays as it was.
    void ExecuteJson(std::string_view text) {
        const engine::Json call = engine::Json::Parse(text);
        if (!call["identifier"].IsNull()) identifier = ParseIdentifier(call["identifier"].String());
        if constexpr (!std::is_empty_v<Dto>) {
            if (!call["dto"].IsNull()) this->dto = engine::FromJson<Dto>(call["dto"]);
        }
        this->Execute();
    }

protected:
    [[noreturn]] void FailForIdentifier() const { this->ThrowMissingVariant(engine::EnumName(identifier)); }

    std::string ServiceName() const override {
        return ComponentAbstract::ServiceName() + "_" + engine::EnumName(identifier);
    }

private:
    static Identifier ParseIdentifier(const std::string& text) {
        for (Identifier member : engine::EnumAll<Identifier>())
            if (engine::EqualsIgnoringCase(text, engine::EnumName(member))) return member;
        return Identifier::Null;
    }
};

}  // namespace ui

#include "ui/facades/facade_component.h"

using namespace engine;

namespace ui {

const TypeOf<ComponentAbstract> ComponentAbstract::type{"Features.Facades.ComponentAbstract",
                                                        {engine::Operation("Execute", &ComponentAbstract::Execute)}};

void ComponentAbstract::Execute() {
    try {
        Operation();
    } catch (const MissingVariant&) {
        throw;
    } catch (const Cancelled&) {
        return;  // whoever it worked for is gone
    } catch (const std::exception& error) {
        errorLog("Service " + ServiceName() + " throw exception : " + error.what() +
                 " \n stackTrace : " + GetNode().Path());
        HandleException(error);
    }
}

std::string ComponentAbstract::ServiceName() const {
    std::string name = TypeName(typeid(*this));
    name.erase(0, name.rfind(':') + 1);
    for (std::string_view word : {"Component", "Service"})
        if (const std::size_t at = name.find(word); at != std::string::npos) name.erase(at, word.size());
    return name;
}

void ComponentAbstract::ThrowMissingVariant(const std::string& variant) const {
    throw MissingVariant("You should Create property by name " + variant + " in Facade" +
                         ComponentAbstract::ServiceName() + " class.");
}

}  // namespace ui

#include "growth/micro_events.h"

#include "foundation/data/data_manager.h"

namespace growth {

std::string GameMicroEvent::FullName() const {
    std::string name = engine::TypeName(typeid(*this));
    return "Features.Global.MicroEvents." + name.substr(name.rfind(':') + 1);
}

void FirstMatchmakingStarted::PropagateIfFirst(engine::Object* sender) {
    if (foundation::Data<foundation::HasUserStartedFirstMatchmaking>()) return;
    foundation::SetData<foundation::HasUserStartedFirstMatchmaking>(true);
    foundation::Raise(FirstMatchmakingStarted(), sender);
}

}  // namespace growth

/*
 * Registers a copy of the socket endpoints with the configuration manager; Configure then stores
 * them in SocketManagementService.
 */
#include "net/socket/socket_management_service.h"

namespace net {

void SocketConfigRepository::RegisterSelf(foundation::ConfigurationManager& manager) const {
    manager.Register<SocketManagementService>(std::make_shared<SocketConfigRepository>(*this));
}

void SocketConfigRepository::Configure(SocketManagementService& service) { service.SetConfig(*this); }

}  // namespace net

#include "net/install.h"

#include "foundation/application/feature_setup.h"
#include "net/address/server_uri_retriever_service.h"
#include "net/cache/common_configuration_provider.h"
#include "net/cache/feature_version_container_service.h"
#include "net/cache/image_load_manager.h"
#include "net/cache/live_notify_response_cache.h"
#include "net/cache/meta_requests_interval_service.h"
#include "net/http/sequential_request_manager.h"
#include "net/socket/socket_io_manager.h"

namespace net {

using namespace foundation;

void Install() {
    AddServices<ServerUriRetrieverServiceImplementation, FeatureVersionContainerService, CommonConfigurationProvider>();
    AddServices<ImageLoadManager, SocketIOManager, MetaRequestsIntervalService, SequentialRequestManager>();
    AddServices<LiveNotifyResponseCache>();
    AddConfigurationReader([](const CommonConfigDto& config) {
        ServiceLocator::Find<MetaRequestsIntervalService>().SetIntervalsConfig(config.MetaRequestsIntervalJsoned);
    });
}

}  // namespace net

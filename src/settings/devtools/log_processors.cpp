/*
 * Stores finished log batches as text files, as uploads to the main server, or as both, depending
 * on the processor that LogSaver has chosen.
 */
#include "settings/devtools/log_processors.h"

#include "engine/device/store.h"
#include "foundation/application/application_meta_data_container.h"
#include "net/http/main_server_request.h"

namespace devtools {
namespace {

struct LogSendRequest : net::Request<> {
    explicit LogSendRequest(const LogBatch& batch)
        : Request(POST, "/api/common/log/",
                  {{"name", batch.name},
                   {"content", batch.content},
                   {"config", foundation::ApplicationMetaDataUtilities::GetDeviceInfoAsJsonObject()},
                   {"category", int(batch.category)},
                   {"target_id", batch.matchId},
                   {"secondary_id", batch.playerId}}) {
        SetHandleError(false);
    }
};

}  // namespace

std::filesystem::path OfflineLogProcessor::GetLogTargetPath(const std::string& name) {
    return engine::Folders::Persistent() / (name + ".txt");
}

// The batch name alone decides the path, so batches need different names to get files of their
// own.
void OfflineLogProcessor::Save(const LogBatch& batch) {
    engine::WriteFileSafely(GetLogTargetPath(batch.name), batch.content);
}

void OnlineLogProcessor::Save(const LogBatch& batch) {
    if (IsActive()) LogSendRequest(batch).SendRequest();
}

void HybridLogProcessor::Save(const LogBatch& batch) {
    // The inner uploader starts inactive and would send nothing, so it takes over the outer flag
    // before each save. The file is written either way.
    onlineLogProcessor_.SetIsActive(IsActive());
    onlineLogProcessor_.Save(batch);
    offlineLogProcessor_.Save(batch);
}

}  // namespace devtools

#pragma once
#include "assets/download/download_queue.h"

namespace assets {

/// One GET request, as work for a `DownloadQueue`; it ends with `owner`. Fails with `DownloadUnreachableException` when
/// the server can't be reached, and with another error when it refuses or the file is over `maxBytes`.
engine::Task<Bytes> DownloadFile(engine::Object& owner, const std::string& url, double timeoutSeconds,
                                 std::size_t maxBytes);

}  // namespace assets

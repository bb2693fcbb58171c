#pragma once
#include "assets/download/download_queue.h"

namespace assets {

/// One GET request, as work for a `DownloadQueue`; it ends with `owner`. Fails with `DownloadUnreachableException` when
/// the server can't be reached, with `engine::OverBudget` for a file over `maxBytes`, and with another error when the
/// server refuses.
engine::Task<Bytes> DownloadFile(engine::Object& owner, const std::string& url, double timeoutSeconds,
                                 std::size_t maxBytes);

}  // namespace assets

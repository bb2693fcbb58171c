#include "net/http/sequential_request_manager.h"

namespace net {

void SequentialRequestManager::StartRequsts() {
    sequence_.End();
    hasDownload_ = true;
    SendAll().StopWith(sequence_);
}

engine::Task<> SequentialRequestManager::SendAll() {
    for (currentRequest_ = 0; currentRequest_ < Count(); ++currentRequest_) {
        RequestQueryData entry = requestQuery[std::size_t(currentRequest_)];
        entry.request.SetProgressCallback({&sequence_, [this](int progress) { DownloadProgress(progress); }});
        auto sent = entry.send();
        if (currentRequest_ > 0) foundation::Raise(SequentialOneDownloadFinishedEvent(currentRequest_, Count()), this);
        if (!co_await sent) co_return;
    }
    hasDownload_ = false;
    foundation::Raise(SequentialDownloadCompletEvent(Count()), this);
}

void SequentialRequestManager::DownloadProgress(int progress) {
    if (progress == 0 || progress == 100) return;
    foundation::Raise(SequentialDownloadProgressEvent(currentRequest_, Count(), progress), this);
}

}  // namespace net

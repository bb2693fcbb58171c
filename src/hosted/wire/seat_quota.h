#pragma once

namespace hosted {

/// Limits how fast a seat's texts may come. Every seat runs them, so without it one of them holds up everybody's table.
class SeatQuota {
public:
    /// As it is made by itself, it lies far above what anybody taps.
    SeatQuota(int mostTexts = 100, double seconds = 10) : mostTexts_(mostTexts), seconds_(seconds) {}

    /// Whether one more may pass at this time, in seconds. The clock may be set back.
    bool Take(double now) {
        if (now >= since_ + seconds_ || now < since_) {
            since_ = now;
            texts_ = 0;
        }
        return ++texts_ <= mostTexts_;
    }

private:
    int mostTexts_, texts_ = 0;
    double seconds_, since_ = 0;
};

}  // namespace hosted

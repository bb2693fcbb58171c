#pragma once
#include "engine/view/pointer.h"

namespace assets {

/// A sign in the middle of a picture that isn't there yet. It fits itself to the picture and stays out of layouts.
class PictureSign : public engine::Component {
public:
    void Show();
    void Hide() { GetNode().SetActive(false); }
    void OnResize() override { Fit(); }
    /// Its width and height: a share of the picture's shorter side, within limits.
    static double SizeFor(engine::Vec2 picture);

protected:
    template <class T> static T& FindOrMake(engine::Node& picture, const char* name) {
        for (auto& child : picture.Children())
            if (T* found = child->Find<T>()) return *found;
        T& sign = MakeNode(picture, name).Add<T>();
        static_cast<PictureSign&>(sign).Build();
        return sign;
    }
    /// Adds its children. Not in OnCreate, which waits while the picture is inactive.
    virtual void Build() = 0;
    virtual void AnimateIn() {}
    void AddArrows();

private:
    static engine::Node& MakeNode(engine::Node& picture, const char* name);
    void Fit();
};

/// Turns while the picture loads. It appears after a short delay, so a quick load shows none.
class LoadingSpinner final : public PictureSign {
public:
    static LoadingSpinner& Of(engine::Node& picture) { return FindOrMake<LoadingSpinner>(picture, "Loading"); }

private:
    void Build() override;
    void AnimateIn() override;
};

/// Says that the picture has failed, and lets taps through.
class RetryBadge final : public PictureSign {
public:
    static RetryBadge& Of(engine::Node& picture) { return FindOrMake<RetryBadge>(picture, "RetryBadge"); }

private:
    void Build() override { AddArrows(); }
};

/// The same sign with a retry: a tap anywhere on the picture raises `tapped`, and still reaches the button below.
class RetryIcon final : public PictureSign, public engine::PressHandler {
public:
    static RetryIcon& Of(engine::Node& picture) { return FindOrMake<RetryIcon>(picture, "Retry"); }
    engine::Event<> tapped;
    void OnClick(engine::Touch& touch) override;

private:
    void Build() override;
};

}  // namespace assets

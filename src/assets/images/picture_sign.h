#pragma once
#include "engine/view/pointer.h"

namespace assets {

/// A sign in the middle of a picture that isn't there yet. It fits itself to the picture and stays out of layouts.
class PictureSign : public engine::Component {
public:
    void Show();
    void Hide() { GetNode().SetActive(false); }
    void OnResize() override { Fit(); }
    /// How large it is: a share of the picture's shorter side, within limits.
    static double SizeFor(engine::Vec2 picture) {
        return std::clamp(std::min(picture.x, picture.y) * 0.35, 24.0, 64.0);
    }

protected:
    template <class T> static T& FindOrMake(engine::Node& picture, const char* name) {
        for (auto& child : picture.Children())
            if (child->name == name)
                if (T* found = child->template Find<T>()) return *found;
        return MakeNode(picture, name).template Add<T>();
    }
    virtual void AnimateIn() {}
    void AddArrows();

private:
    static engine::Node& MakeNode(engine::Node& picture, const char* name);
    void Fit();
};

/// Turns while the picture loads. One that comes soon doesn't bring it up.
class LoadingSpinner final : public PictureSign {
public:
    static LoadingSpinner& Of(engine::Node& picture) { return FindOrMake<LoadingSpinner>(picture, "Loading"); }
    void OnCreate() override;

private:
    void AnimateIn() override;
};

/// Says that the picture didn't come, and lets taps through.
class RetryBadge final : public PictureSign {
public:
    static RetryBadge& Of(engine::Node& picture) { return FindOrMake<RetryBadge>(picture, "RetryBadge"); }
    void OnCreate() override { AddArrows(); }
};

/// The same sign for who can try again: a tap anywhere on the picture tells it, and still works as it would without the
/// sign.
class RetryIcon final : public PictureSign, public engine::PressHandler {
public:
    static RetryIcon& Of(engine::Node& picture) { return FindOrMake<RetryIcon>(picture, "Retry"); }
    engine::Event<> tapped;
    void OnCreate() override;
    void OnClick(engine::Touch& touch) override;
};

}  // namespace assets

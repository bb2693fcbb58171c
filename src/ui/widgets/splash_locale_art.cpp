/*
 * Shows one of two nodes by comparing the current locale with a code from the template. Any other
 * locale gets the English art. The choice is made at each enabling and again whenever the texts
 * change while enabled.
 */
#include "ui/widgets/splash_locale_art.h"

#include "engine/device/texts.h"

using namespace engine;

namespace ui {

const TypeOf<SplashLocaleArt> SplashLocaleArt::type{
    "Features.Splash.SplashLocaleArt",
    {Field("englishArt", &SplashLocaleArt::englishArt), Field("persianArt", &SplashLocaleArt::persianArt),
     Field("persianLocaleCode", &SplashLocaleArt::persianLocaleCode)}};

void SplashLocaleArt::OnEnable() {
    auto follow = [this] { Show(Texts::Locale() != persianLocaleCode); };
    Texts::changed.Add(&WhileEnabled(), follow);
    follow();
}

void SplashLocaleArt::Show(bool english) {
    englishArt->SetActive(english);
    persianArt->SetActive(!english);
}

}  // namespace ui

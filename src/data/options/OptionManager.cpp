/*
 * Keeps the player's choices in static members, in Preferences and, for sound and frame rate, in
 * Audio and Window, and brings all of them in line when the game starts. Init reads every stored
 * value once and passes most of them through the same setters that the menus use, so reading also
 * applies and stores them. The switches share one table, Flags, which ties a member to its
 * preference key. A setter changes the member first, then stores it and raises Changed, so
 * listeners already see the new value. Display size and mode are the exception: they are stored by
 * KeepDisplay and applied by RecallDisplay.
 */
#include "data/options/OptionManager.h"

#include "engine/audio/Audio.h"
#include "engine/audio/Sound.h"
#include "engine/storage/Preferences.h"

#include <algorithm>
#include <ctime>
#include <utility>

namespace
{
constexpr float FirstVolume = 0.7f;

// A volume that is asked for before anything was chosen is full.
float ReadVolume(std::string_view key)
{
    // Asked before Init, this stores 1, and Init then finds that value instead of falling back to
    // FirstVolume.
    if (!Preferences::Has(key))
        Preferences::Set(key, 1.f);
    return Preferences::Real(key, 1);
}
} // namespace

// Each row binds a member by reference, so Init can fill it and Set can find it by address. The
// default given here replaces the member's initial value in Init, and the two may differ:
// _showBountyAndXP starts as false and becomes true when nothing is stored.
const OptionManager::Flag OptionManager::Flags[] = {
    {_muteSFX, "MuteSFX", false, true},
    {_muteAmbient, "MuteAmbient", false, true},
    {_showMenuIndicator, "ShowMenuIndicator", true, true},
    {_pixelPerfectMode, "PixelPerfect", false, true},
    {_unitSubtitles, "UnitSubtitles", true, true},
    {_setSpawnerRallyPointAutomatically, "SetSpawnerRallyPointAutomatically", false, true},
    {_includeLegacyMusic, "IncludeLegacyMusic", false, true},
    {_showCostOnTrapBelt, "ShowCostOnTrapBelt", false, true},
    {_keepGameSpeedOnUnpause, "KeepGameSpeedOnUnpause", false, true},
    {_santaMode, "SantaMode", false, true},
    {_focusCameraOnBuild, "FocusCameraOnBuild", true, true},
    {_fps60Cap, "FPS60Cap", false, true},
    {_vSync, "VSync", true, false},
    {_physicalVSync, "PhysicalVSync", false, false},
    {_useBloomFilter, "UseBloomFilter", true, false},
    {_showLiquid, "ShowLiquid", true, false},
    {_pauseOnBarricadeDestruction, "PauseOnBarricadeDestruction", false, false},
    {_useWeatherEffect, "UseWeatherEffect", true, false},
    {_useScreenshake, "UseScreenshake", true, false},
    {_showItemDropEffect, "ShowItemDropEffect", true, false},
    {_skipLevelUpNotification, "SkipLevelUpNotification", false, false},
    {_showBountyAndXP, "ShowBountyAndXP", true, false},
    {_showDamage, "ShowDamage", true, false},
    {_stopAttackingObstacle, "StopAttackingObstacle", false, false},
    {_pauseFocusOff, "PauseFocusOff", false, false},
    {_useEdgeScroll, "EdgeScroll", false, false},
};

void OptionManager::Init()
{
    if (std::exchange(_isInitialized, true))
        return;

    // Values are assigned directly, not through Set, so Changed isn't raised for each row and
    // defaults are stored only where the row asks for it. The loop must come before SetMuteSFX and
    // ApplyVSyncSettings, which use what it reads.
    for (const Flag& flag : Flags)
    {
        if (flag.IsWrittenAtFirst && !Preferences::Has(flag.Key))
            Preferences::Set(flag.Key, int{flag.Default});
        flag.Value = Preferences::Flag(flag.Key, flag.Default);
    }
    SetMuteBGM(Preferences::Flag("MuteBGM", false));
    SetVolumeBGM(Preferences::Real("VolumeBGM", FirstVolume));
    SetMuteSFX(_muteSFX);
    SetVolumeSFX(Preferences::Real("VolumeSFX", FirstVolume));
    SetParticleLevel(Preferences::Whole("ParticleLevel", 2));
    ApplyVSyncSettings();

    const std::time_t now = std::time(nullptr);
    // tm_year counts from 1900 and tm_mon from 0, so December 2024 arrives as 124 and 11 and is
    // passed on as 2024 and 12.
    const std::tm today = *std::localtime(&now);
    CheckSeason(today.tm_year + 1900, today.tm_mon + 1);

    // Must come before SetKeySettingData, which writes KeySetting and would make this test fail.
    // Keys that were stored earlier keep their layout number, so an old layout can still be
    // recognised.
    if (!Preferences::Has("KeySetting"))
        Preferences::Set(KeyLayout, LatestKeyLayout);
    SetKeySettingData(Preferences::Has("KeySetting")
                          ? KeySettingData::FromText(Preferences::Text("KeySetting"))
                          : KeySettingData());

    if (Window* window = Window::Instance())
        _resolutions = window->Resolutions();
    // Only the width is compared; sizes of equal width stay in the order the window gave them.
    std::ranges::stable_sort(_resolutions, {}, &Cell::Column);
}

// Preferences and the switches are left alone; the next Init reads the switches again.
void OptionManager::Forget()
{
    _isInitialized = _areEffectsHeld = false;
    _resolutions.clear();
    _keySettingData = {};
}

// The option must be a member bound in Flags, since the search result is used unchecked. Changed
// is raised even if the value is the same as before.
void OptionManager::Set(bool& option, bool value)
{
    option = value;
    auto flag = std::ranges::find(Flags, &option, [](const Flag& one) { return &one.Value; });
    Preferences::Set(flag->Key, int{value});
    Changed.Raise();
}

float OptionManager::VolumeBGM() { return ReadVolume("VolumeBGM"); }
float OptionManager::VolumeSFX() { return ReadVolume("VolumeSFX"); }

void OptionManager::SetVolumeBGM(float volume)
{
    // The volume is read back from Audio, so what is stored is what the channel holds, not what
    // was asked for.
    Audio::SetVolume(SoundChannel::Music, volume);
    Preferences::Set("VolumeBGM", Audio::Volume(SoundChannel::Music));
}

void OptionManager::SetVolumeSFX(float volume)
{
    Audio::SetVolume(SoundChannel::Effects, volume);
    Preferences::Set("VolumeSFX", Audio::Volume(SoundChannel::Effects));
}

// Music has no mute member of its own; Audio holds the state. Effects need one, because their
// channel may be muted by HoldEffects as well.
bool OptionManager::IsMuteBGM() { return Audio::IsMuted(SoundChannel::Music); }

void OptionManager::SetMuteBGM(bool isMuted)
{
    Audio::SetMuted(SoundChannel::Music, isMuted);
    Preferences::Set("MuteBGM", int{isMuted});
}

void OptionManager::SetMuteSFX(bool isMuted)
{
    Set(_muteSFX, isMuted);
    // While effects are held the channel stays muted; HoldEffects(false) applies the new choice
    // later.
    if (!_areEffectsHeld)
        Audio::SetMuted(SoundChannel::Effects, isMuted);
}

void OptionManager::ToggleMute()
{
    // With only the music muted this gives true, so both fall silent; only when both are muted are
    // both switched on.
    const bool isMuted = !(IsMuteBGM() && IsMuteSFX());
    SetMuteBGM(isMuted);
    SetMuteSFX(isMuted);
}

void OptionManager::HoldEffects(bool areHeld)
{
    _areEffectsHeld = areHeld;
    Audio::SetMuted(SoundChannel::Effects, areHeld || _muteSFX);
}

void OptionManager::PlaySFXTitle(std::string_view name, float volume, float pitch)
{
    // Asks for the player's choice, not the channel's state, which is also muted while effects are
    // held.
    if (!_muteSFX)
        Sound::PlayThroughMute(name, volume, pitch);
}

void OptionManager::SetParticleLevel(int level)
{
    _particleLevel = std::clamp(level, 0, 2);
    Preferences::Set("ParticleLevel", _particleLevel);
}

Cell OptionManager::UsualResolution(Window::Mode mode)
{
    const Window* window = Window::Instance();
    // The stored size is needed only when there is no window, or when windowed mode is asked for
    // while another mode is active.
    if (window && (mode != Window::Mode::Windowed || window->GetMode() == mode))
        return {window->Width(), window->Height()};
    const Window::Settings first;
    return {Preferences::Whole("WindowWidth", first.Width),
            Preferences::Whole("WindowHeight", first.Height)};
}

// Call this before the mode is switched: the window's size is saved only while it is still
// windowed and about to leave that mode. The window itself isn't changed here.
void OptionManager::KeepDisplay(Cell resolution, Window::Mode mode)
{
    if (const Window* window = Window::Instance();
        window && window->GetMode() == Window::Mode::Windowed && mode != window->GetMode())
    {
        Preferences::Set("WindowWidth", window->Width());
        Preferences::Set("WindowHeight", window->Height());
    }
    Preferences::Set("ScreenWidth", resolution.Column);
    Preferences::Set("ScreenHeight", resolution.Row);
    Preferences::Set("FullScreenMode", static_cast<int>(mode));
}

void OptionManager::RecallDisplay()
{
    Window* window = Window::Instance();
    const Cell size = {Preferences::Whole("ScreenWidth"), Preferences::Whole("ScreenHeight")};
    const auto mode = std::ranges::find(FullScreenModes, Preferences::Whole("FullScreenMode", -1),
                                        [](Window::Mode one) { return static_cast<int>(one); });
    // Without a positive size and a known mode the window stays as it is.
    if (!window || size.Column <= 0 || size.Row <= 0 || mode == FullScreenModes.end())
        return;
    window->SetMode(*mode);

    // It may have been chosen on another monitor.
    const Cell most = window->LargestSize();
    // A limit of 0 or less counts as unknown. A width of 2560 on a 1920 monitor becomes 1920, and
    // 300 becomes 640; the lower bound wins even over a smaller limit.
    const auto fit = [](int wanted, int least, int most) {
        return std::max(least, most > 0 ? std::min(wanted, most) : wanted);
    };
    window->SetSize(fit(size.Column, 640, most.Column), fit(size.Row, 360, most.Row));
}

void OptionManager::SetFrameRate(bool& option, bool value)
{
    Set(option, value);
    ApplyVSyncSettings();
}

void OptionManager::ApplyVSyncSettings()
{
    Window* window = Window::Instance();
    if (!window)
        return;
    constexpr int None = -1;
    window->SetVerticalSync(_physicalVSync && !_fps60Cap);
    // The 60 cap outranks both kinds of sync: with all three on, vertical sync is off and the cap
    // is 60. _vSync alone gives a cap of 120 without vertical sync, and _physicalVSync gives
    // vertical sync without a cap.
    window->SetFrameCap(_fps60Cap ? 60 : _vSync && !_physicalVSync ? 120 : None);
}

void OptionManager::SetKeySettingData(KeySettingData settings)
{
    _keySettingData = std::move(settings);
    Preferences::Set("KeySetting", _keySettingData.ToText());
    Changed.Raise();
}

void OptionManager::CheckSeason(int year, int month)
{
    constexpr int December = 12;
    constexpr std::string_view Year = "SantaMode_LastAutoCheckYear",
                               Month = "SantaMode_LastAutoCheckMonth";
    const bool wasDecember = Preferences::Whole(Month) == December;
    const bool isFestive = month == December;
    // Year and month are stored only when the mode is switched. A start in December 2024 switches
    // it on and later ones that month return here; January 2025 switches it off and stores 1, so
    // February returns too. If the next start is in December 2025, the differing year switches it
    // on again.
    if (isFestive ? wasDecember && Preferences::Whole(Year) == year : !wasDecember)
        return;
    SetSantaMode(isFestive);
    Preferences::Set(Year, year);
    Preferences::Set(Month, month);
}

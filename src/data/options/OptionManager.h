// What the player has chosen: how the game sounds, looks and behaves.
#pragma once

#include "data/options/KeySettingData.h"
#include "engine/core/Event.h"
#include "engine/math/Vector.h"
#include "engine/render/Window.h"

#include <array>

// A choice is stored at once, and holds from then on for all who ask whenever they need it. Sound
// and frame rate follow by themselves.
class OptionManager
{
public:
    static void Init(); // reads what was chosen before; scenes call it first, and once is enough

    // ------------------------------------------------------------------------ sound
    static float VolumeBGM(); // 0 to 1
    static void SetVolumeBGM(float volume);
    static bool IsMuteBGM();
    static void SetMuteBGM(bool isMuted);
    static float VolumeSFX();
    static void SetVolumeSFX(float volume);
    static bool IsMuteSFX() { return _muteSFX; }
    static void SetMuteSFX(bool isMuted);
    static void ToggleMute(); // of both; who has muted one of them wants to hear nothing
    // The title keeps its battle silent. What the player chooses meanwhile holds when it is over.
    static void HoldEffects(bool areHeld);
    // Heard while effects are held as well, unless the player has muted them himself.
    static void PlaySFXTitle(std::string_view name, float volume = 1, float pitch = 1);
    static bool IsMuteAmbient() { return _muteAmbient; }
    static void SetMuteAmbient(bool isMuted) { Set(_muteAmbient, isMuted); }
    static bool IncludeLegacyMusic() { return _includeLegacyMusic; }
    static void SetIncludeLegacyMusic(bool isOn) { Set(_includeLegacyMusic, isOn); }

    // ---------------------------------------------------------------------- picture
    static bool FPS60Cap() { return _fps60Cap; }
    static void SetFPS60Cap(bool isOn) { SetFrameRate(_fps60Cap, isOn); }
    static bool VSync() { return _vSync; }
    static void SetVSync(bool isOn) { SetFrameRate(_vSync, isOn); }
    static bool PhysicalVSync() { return _physicalVSync; }
    static void SetPhysicalVSync(bool isOn) { SetFrameRate(_physicalVSync, isOn); }
    static void ApplyVSyncSettings();

    static const std::vector<Cell>& Resolutions() { return _resolutions; } // the narrowest first
    static constexpr std::array FullScreenModes = {
        Window::Mode::Exclusive, Window::Mode::Borderless, Window::Mode::Windowed};
    // What it has in a mode unless the player chooses another one: a window is as big as it was
    // last.
    static Cell UsualResolution(Window::Mode mode);
    static void KeepDisplay(Cell resolution, Window::Mode mode);
    static void RecallDisplay(); // as it was kept last, if it ever was

    static int ParticleLevel() { return _particleLevel; } // 0 none, 1 some, 2 all
    static void SetParticleLevel(int level);
    // A switch was set, or keys were bound. Whoever has made something of it that stands, makes it
    // anew.
    static inline Event<> Changed;

    static bool PixelPerfectMode() { return _pixelPerfectMode; }
    static void SetPixelPerfectMode(bool isOn) { Set(_pixelPerfectMode, isOn); }
    static bool UseBloomFilter() { return _useBloomFilter; }
    static void SetUseBloomFilter(bool isOn) { Set(_useBloomFilter, isOn); }
    static bool ShowLiquid() { return _showLiquid; }
    static void SetShowLiquid(bool isOn) { Set(_showLiquid, isOn); }
    static bool UseWeatherEffect() { return _useWeatherEffect; }
    static void SetUseWeatherEffect(bool isOn) { Set(_useWeatherEffect, isOn); }
    static bool UseScreenshake() { return _useScreenshake; }
    static void SetUseScreenshake(bool isOn) { Set(_useScreenshake, isOn); }
    static bool UnitSubtitles() { return _unitSubtitles; }
    static void SetUnitSubtitles(bool isOn) { Set(_unitSubtitles, isOn); }
    static bool SantaMode() { return _santaMode; }
    static void SetSantaMode(bool isOn) { Set(_santaMode, isOn); }

    // ------------------------------------------------------------------------- play
    static bool PauseOnBarricadeDestruction() { return _pauseOnBarricadeDestruction; }
    static void SetPauseOnBarricadeDestruction(bool isOn)
    {
        Set(_pauseOnBarricadeDestruction, isOn);
    }
    static bool SetSpawnerRallyPointAutomatically() { return _setSpawnerRallyPointAutomatically; }
    static void SetSetSpawnerRallyPointAutomatically(bool isOn)
    {
        Set(_setSpawnerRallyPointAutomatically, isOn);
    }
    static bool ShowCostOnTrapBelt() { return _showCostOnTrapBelt; }
    static void SetShowCostOnTrapBelt(bool isOn) { Set(_showCostOnTrapBelt, isOn); }
    static bool ShowBountyAndXP() { return _showBountyAndXP; }
    static void SetShowBountyAndXP(bool isOn) { Set(_showBountyAndXP, isOn); }
    static bool ShowDamage() { return _showDamage; }
    static void SetShowDamage(bool isOn) { Set(_showDamage, isOn); }
    static bool StopAttackingObstacle() { return _stopAttackingObstacle; }
    static void SetStopAttackingObstacle(bool isOn) { Set(_stopAttackingObstacle, isOn); }
    static bool ShowItemDropEffect() { return _showItemDropEffect; }
    static void SetShowItemDropEffect(bool isOn) { Set(_showItemDropEffect, isOn); }
    static bool SkipLevelUpNotification() { return _skipLevelUpNotification; }
    static void SetSkipLevelUpNotification(bool isOn) { Set(_skipLevelUpNotification, isOn); }
    static bool ShowMenuIndicator() { return _showMenuIndicator; }
    static void SetShowMenuIndicator(bool isOn) { Set(_showMenuIndicator, isOn); }
    static bool PauseFocusOff() { return _pauseFocusOff; }
    static void SetPauseFocusOff(bool isOn) { Set(_pauseFocusOff, isOn); }

    // --------------------------------------------------------------------- controls
    static bool UseEdgeScroll() { return _useEdgeScroll; }
    static void SetUseEdgeScroll(bool isOn) { Set(_useEdgeScroll, isOn); }
    static bool KeepGameSpeedOnUnpause() { return _keepGameSpeedOnUnpause; }
    static void SetKeepGameSpeedOnUnpause(bool isOn) { Set(_keepGameSpeedOnUnpause, isOn); }
    static bool FocusCameraOnBuild() { return _focusCameraOnBuild; }
    static void SetFocusCameraOnBuild(bool isOn) { Set(_focusCameraOnBuild, isOn); }

    // Keys of former days had another layout, and are reset with the first slot that is opened.
    static constexpr const char* KeyLayout = "OptionDataTypeVersion";
    static constexpr int LatestKeyLayout = 1;
    static KeySettingData GetKeySettingData() { return _keySettingData; } // a copy, to be edited
    static void SetKeySettingData(KeySettingData settings);
    static KeyCode GetKeyCode(GameKeyType type, int index)
    {
        return _keySettingData.GetKeyCode(type, index);
    }

    // The first start in a December switches the festive mode on, the first one after it off. In
    // between, the player decides.
    static void CheckSeason(int year, int month);
    static void Forget(); // tests begin anew

private:
    struct Flag
    {
        bool& Value;
        std::string_view Key;
        bool Default;
        bool IsWrittenAtFirst; // so that others find it among the preferences
    };
    static const Flag Flags[];

    static void Set(bool& option, bool value);
    static void SetFrameRate(bool& option, bool value);

    static inline bool _isInitialized = false;
    static inline bool _areEffectsHeld = false;
    static inline int _particleLevel = 2;
    static inline std::vector<Cell> _resolutions;
    static inline KeySettingData _keySettingData;

    // Before anything is read:
    static inline bool _muteSFX = false, _muteAmbient = false, _includeLegacyMusic = false,
                       _fps60Cap = false, _vSync = true, _physicalVSync = false,
                       _pixelPerfectMode = false, _useBloomFilter = true, _showLiquid = true,
                       _useWeatherEffect = true, _useScreenshake = true, _unitSubtitles = true,
                       _santaMode = false, _pauseOnBarricadeDestruction = true,
                       _setSpawnerRallyPointAutomatically = false, _showCostOnTrapBelt = false,
                       _showBountyAndXP = false, _showDamage = false,
                       _stopAttackingObstacle = false, _showItemDropEffect = true,
                       _skipLevelUpNotification = false, _showMenuIndicator = true,
                       _pauseFocusOff = false, _useEdgeScroll = true,
                       _keepGameSpeedOnUnpause = false, _focusCameraOnBuild = true;
};

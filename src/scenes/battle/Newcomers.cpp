/*
 * Calls for the pictures of coming units, traps and effects before they are drawn. Start sets off
 * a routine that runs through the current wave, the next one and the player's deck every few
 * seconds; each type leads to its prefab, and the animators in there to the libraries that are
 * told to expect use.
 */
#include "scenes/battle/Newcomers.h"

#include "battle/control/PrefabManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/levels/WaveData.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"

template <class F> static void ForLibrariesOf(const Template* thing, F use)
{
    // The prototype is searched, so nothing has to be spawned; a missing template counts as
    // nothing to load.
    if (!thing)
        return;
    for (const auto* part : thing->Prototype().GetAllInChildren<Animator>(Object::Whose::All))
        if (const AnimationLibrary* library = part->Library())
            use(*library);
}

void Newcomers::Start() { StartRoutine(Coroutine_Expect()); }

void Newcomers::Expect(UnitType type)
{
    if (type != NoUnit)
        ForLibrariesOf(PrefabManager::GetUnitPrefab(type),
                       [](const AnimationLibrary& library) { library.Expect(); });
}

// Only as it stands there at first: traps that look in all directions have many pictures.
void Newcomers::Expect(TrapType type)
{
    if (type != TrapType::Count)
        ForLibrariesOf(PrefabManager::GetTrapPrefab(type), [](const AnimationLibrary& library) {
            if (const AnimationClip* clip = library.First())
                library.GetCollection().At(clip->Frames.front().SpriteId).Page->Expect();
        });
}

void Newcomers::ExpectWave(int number)
{
    const auto waves = SpawnManager::Instance()->Waves();
    // A negative number turns into a huge one here, so one comparison refuses it as well as
    // numbers past the last wave.
    const auto wave = static_cast<std::size_t>(number);
    if (wave >= waves.size() || !waves[wave])
        return;
    Expect(waves[wave]->Boss);
    for (const SpawnData& group : waves[wave]->Spawns)
    {
        Expect(group.Type);
        for (const UnitType type : group.Types.value_or(std::vector<UnitType>{}))
            Expect(type);
    }
}

// Again and again, since pictures that nobody has seen for long are given back.
Routine Newcomers::Coroutine_Expect()
{
    constexpr double Pause = 5; // seconds
    // The pause stands in the loop's step, so the first round runs at once.
    for (;; co_await RealSeconds(Pause))
    {
        if (const auto* effects = AnimationLibrary::Find("InGame/Effects"))
            effects->Expect();
        const int wave = SpawnManager::Instance()->CurrentWave();
        ExpectWave(wave);
        ExpectWave(wave + 1);
        if (const auto* belt = GameUIManager::Panel<UI_TrapSlot>())
            for (const TrapType type : belt->Deck())
                Expect(type);
    }
}

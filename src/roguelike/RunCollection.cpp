/*
 * Turns the log entry of a run into three rows of item slots and scales them to the width of a
 * line. Show gathers the faces of traps, relics and sigils, drops those that stand for nothing,
 * fills the rows, and measures them last, since the scale depends on their extent.
 */
#include "roguelike/RunCollection.h"

#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/CharmKey.h"
#include "profile/run/RoguelikeRunLog.h"
#include "ui/tooltips/ItemSlot.h"

#include <algorithm>

COMPONENT(RunCollection, Component, _traps, _relics, _sigils, _width);

// With the charms that it had, which the history writes as "Spike:0".
static ItemFace FaceOf(TrapType type, const std::vector<std::string>& charms)
{
    ItemFace trap = ItemFace::Of(type);
    for (std::string key : charms)
    {
        // The copy "Spike:0" becomes "Spike_0", the form handed to CharmKey; the log keeps its own
        // spelling.
        std::ranges::replace(key, ':', '_');
        if (const auto charm = CharmKey::Parse(key); charm && charm->Trap == type)
            if (const ItemFace face = ItemFace::OfCharm(type, charm->Index))
                trap.Text += "\n\n^CFFD97AFF" + face.Name + "^R\n" + face.Text;
    }
    return trap;
}

void RunCollection::Show(const RoguelikeRunLogEntry& run)
{
    constexpr float UsualSize = 0.7f, Between = 16; // base pixels
    std::vector<ItemFace> traps, relics, sigils;
    for (TrapType trap : run.CollectedTraps)
        traps.push_back(FaceOf(trap, run.CollectedCharms));
    for (const std::string& relic : run.CollectedRelics)
        relics.push_back(ItemFace::OfRelic(relic));
    for (const std::string& sigil : run.CollectedSigils)
        sigils.push_back(ItemFace::OfSigil(sigil));
    for (const auto& [row, faces] :
         {std::pair(&_traps, &traps), {&_relics, &relics}, {&_sigils, &sigils}})
    {
        std::erase_if(*faces, [](const ItemFace& face) { return !face; }); // of older games
        ItemSlot::ShowAll(**row, *faces);
    }
    // With a width of 314, a length of 628 gives 0.5 and one of 400 the usual 0.7; the floor of 1
    // keeps an empty row from dividing by zero.
    const auto fit = [&](float length) {
        return std::min(UsualSize, _width / std::max(length, 1.f));
    };
    const float shared = fit(_traps->Extent().X + Between + _sigils->Extent().X);
    _traps->GetTransform().SetLocalScale(shared);
    _sigils->GetTransform().SetLocalScale(shared);
    _relics->GetTransform().SetLocalScale(fit(_relics->Extent().X));
}

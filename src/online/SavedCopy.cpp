/*
 * Writes progress into the children of a copy's object, or hides the facts and gives a reason
 * instead. Show and ShowNothing set the same three children to opposite states, so either may
 * follow the other on one object.
 */
#include "online/SavedCopy.h"

#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/scene/Object.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/slots/CloudManager.h"

void SavedCopy::Show(Object& copy, const GameProgress& progress)
{
    // The fact is the name of a child under Facts, so the names below must match the template.
    const auto write = [&copy](std::string_view fact, std::int64_t number) {
        copy.FindChild("Facts")->FindChild(fact)->GetComponent<TextMesh>()->SetText(
            IntToFormattedString(number));
    };
    copy.FindChild("Facts")->SetActive(true);
    copy.FindChild("Message")->GetComponent<TextMesh>()->SetText("");
    copy.FindChild("Use")->GetComponent<UIButton>()->SetInteractable(true);
    write("Experience", progress.EXP);
    write("Ascension", progress.Ascension);
    write("BestAscension", progress.BestAscensionCount);
    write("Campaign", progress.AscensionAccEXP);
    write("Runs", progress.RoguelikeConquerorEXP);
}

std::string SavedCopy::Summary(const GameProgress& progress)
{
    std::string text = IntToFormattedString(progress.EXP);
    // Ascension 0 is left out and the text is the experience alone; at 3 the level follows in
    // brackets.
    if (progress.Ascension != 0)
        text += " (" + TextManager::Format("@UI_Ascension_Level", progress.Ascension) + ")";
    return text;
}

void SavedCopy::ShowNothing(Object& copy, std::string_view why)
{
    copy.FindChild("Facts")->SetActive(false);
    copy.FindChild("Message")->GetComponent<TextMesh>()->SetText(std::string(why));
    copy.FindChild("Use")->GetComponent<UIButton>()->SetInteractable(false);
}

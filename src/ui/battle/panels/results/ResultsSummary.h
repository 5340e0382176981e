// Names in a few lines, each of which can be pointed at: what has multiplied the experience. A
// heading stands at the left of those that belong to it.
#pragma once

#include "engine/scene/Component.h"

#include <string>

class LocalizedTextMesh;
class UIScrollArea;
class UITooltipObject;

class ResultsSummary : public Component
{
public:
    void Clear();
    void BeginGroup(const std::string& title);
    UITooltipObject& Add(const std::string& name); // markup may colour it; the last is in sight

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    void BreakLine();

    Ref<LocalizedTextMesh> _title, _entry; // hidden patterns
    Ref<UIScrollArea> _area;
    float _width = 196, _indent = 48, _lineHeight = 15; // base pixels
    float _gap = 6;                                     // between names
    Vec2 _cursor; // base pixels from the upper left corner, downwards
    bool _isFirstOfGroup = true;
    std::vector<Ref<Object>> _shown;
};

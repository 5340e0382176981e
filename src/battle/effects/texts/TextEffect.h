// A word over the battlefield. It stays over its place however the view moves, rises a little and
// fades; a spoken line stays over its speaker. It goes on in a pause.
#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

class TextMesh;
class VisualObject;

class TextEffect : public Component
{
public:
    static void Describe(Fields& field);

    void Init(const std::string& message, Vec2 place, Color color, float duration);
    void Init(const std::string& message, const VisualObject& speaker, float duration);

protected:
    void LateUpdate() override;
    void OnDestroy() override { std::erase(_spoken, this); }
    virtual Vec2 WayAfter(float seconds) const; // from its place, in units of the screen
    float Age() const { return _age; }          // seconds of real time
    void Renew();                               // it stays as long as if it had just come
    float SinceRenewed() const { return _age - _renewed; }
    TextMesh& Words() const { return *_text; }

private:
    void Start(const std::string& message, float duration, float fadeTime);
    void Place();

    Ref<TextMesh> _text;
    Vec2 _place; // on the field
    Ref<const VisualObject> _speaker;
    float _age = 0, _renewed = 0, _duration = 0, _fadeTime = 0;
    static inline std::vector<TextEffect*> _spoken; // the earliest first
};

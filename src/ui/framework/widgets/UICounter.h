// A number that runs to its new value, so that one sees what has changed.
#pragma once

#include "engine/scene/Component.h"

#include <cstdint>
#include <string>

class TextMesh;

class UICounter : public Component
{
public:
    void Set(std::int64_t number);   // at once
    void RunTo(std::int64_t number); // in no time, if it is only a step away

    static void Describe(Fields& field);

private:
    Routine Coroutine_Run(std::int64_t from, std::int64_t to);
    void Show(std::int64_t number);

    Ref<TextMesh> _text;
    std::string _picture = "{0:#,0}";
    int _parts = 1;           // of a whole: 100 counts in hundredths
    std::int64_t _number = 0; // which it shows, or runs to
    Running _run;
};

/*
 * Draws a wavering beam from a card to a point that a spring drags towards the target. Show only
 * notes what is wanted and has to be called again for each frame; LateUpdate uses up that wish,
 * lets the beam grow or retract, sets the hum, and calls Draw. Draw bends a curve between the two
 * ends and lays the rim, the glow and the wandering dashes along it.
 */
#include "worldmap/cards/CardDragBeam.h"

#include "engine/audio/SoundLoop.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/math/Noise.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/Line.h"
#include "engine/sprites/particles/ParticleSystem.h"

COMPONENT(CardDragBeam, Component, _rim, _glow, _dash, _sparks, _hum);

// Bézier curve by repeated blending: share 0 gives the first point and 1 the last, while the two
// between only pull the curve towards them.
static Vec2 PointOn(const Vec2 (&curve)[4], float share)
{
    const Vec2 one = Lerp(curve[0], curve[1], share), other = Lerp(curve[1], curve[2], share),
               last = Lerp(curve[2], curve[3], share);
    return Lerp(Lerp(one, other, share), Lerp(other, last, share), share);
}

void CardDragBeam::Show(Vec2 start, Vec2 end, bool isHeld, Color color)
{
    // A beam that is gone or retracting starts over at the card, instead of flying in from the
    // cell it had reached before.
    if (_shown == 0 || _retracted > 0) // anew
    {
        _end.Rest(start);
        _shown = _retracted = _hurry = _loudness = 0;
    }
    _start = start;
    _target = end;
    _isHeld = isHeld;
    _isWanted = true;
    // The glow keeps its own opacity; the caller chooses just the hue.
    color.A = _glow->Alpha();
    _glow->SetColor(color);
}

void CardDragBeam::LateUpdate()
{
    constexpr float Appear = 0.12f, Retract = 0.3f;                  // seconds
    constexpr float LouderASecond = 1.5f, Farthest = 4, Most = 0.5f; // of its volume, units
    const float seconds = Time::Real.Delta;
    if (_isWanted)
    {
        _shown = std::min(_shown + seconds / Appear, 1.f);
        _end.Follow(_target, _isHeld ? 6.f : 8.f, 0.8f, seconds);
        // Smoothed, so that the wavering doesn't jump with the speed. The limit of 1 keeps a long
        // frame from shooting past the value.
        _hurry = Lerp(_hurry, _end.Speed.Length(), std::min(seconds * 8, 1.f));
        // At 2 units the hum aims at 0.25, from 4 units on at 0.5. It takes a third of a second
        // from silence to the loudest.
        const float wanted = std::min(Distance(_start, _end.Value) / Farthest, 1.f) * Most;
        _loudness +=
            std::clamp(wanted - _loudness, -LouderASecond * seconds, LouderASecond * seconds);
    }
    else if (_shown > 0)
    {
        // Zero just in the first frame without a wish, so the sparks fly once.
        if (_retracted == 0)
            _sparks->Emit(Looks::Random().Range(10, 15), _end.Value, _glow->GetColor());
        _retracted += seconds / Retract;
        _loudness = std::max(_loudness - seconds * 3, 0.f);
        if (_retracted >= 1)
            _shown = _retracted = 0;
    }
    // Without another call of Show before the next LateUpdate, the beam retracts.
    _isWanted = false;
    if (_shown > 0 && !_hum->IsPlaying())
        _hum->Play();
    if (_shown == 0 && _hum->IsPlaying())
        _hum->Stop();
    _hum->SetVolume(_loudness);
    Draw(EaseOut(_retracted), EaseOut(_shown) * (1 - _retracted));
}

void CardDragBeam::Draw(float from, float width)
{
    constexpr int Segments = 28;
    constexpr float DashLength = 0.09f, Gap = 0.06f, Pace = 0.5f; // units, units a second
    const bool isSeen = _shown > 0;
    for (const auto& line : {_rim, _glow})
    {
        line->GetObject().SetActive(isSeen);
        line->SetWidthMultiplier(width);
    }
    // Counts the dashes in use. It stays 0 when nothing is seen, and the last loop then hides them
    // all.
    std::size_t count = 0;
    if (isSeen)
    {
        // It leaves the card upwards, and comes to the cell from where it has been.
        const Vec2 way = _end.Value - _start;
        const float when = float(Time::Real.Now) * 3, rise = std::max(std::abs(way.Y) * 0.6f, 0.3f);
        const float waver = 0.03f + std::min(_hurry * 0.02f, 0.16f);
        const auto wave = [&](float lane) {
            return Vec2{SignedNoise({when, lane}), SignedNoise({lane, when})} * waver;
        };
        const Vec2 curve[] = {_start, _start + Vec2{0, rise} + wave(0),
                              _end.Value - Vec2{way.X * 0.45f, way.Y * 0.2f} + wave(100),
                              _end.Value};
        std::vector<Vec2> points;
        std::vector<float> along = {0}; // units from the first point
        // The points share what is left of the curve: with from at 0.5, all 29 lie on its second
        // half.
        for (int i = 0; i <= Segments; ++i)
        {
            points.push_back(PointOn(curve, Lerp(from, 1, float(i) / Segments)));
            if (i > 0)
                along.push_back(along.back() + Distance(points[std::size_t(i) - 1], points.back()));
        }
        // Finds the point at a length along the line. The length mustn't be negative, as the entry
        // before the one found is read too; the tiny divisor guards against points that coincide.
        const auto at = [&](float length) {
            const auto next = std::ranges::upper_bound(along, length);
            if (next == along.end())
                return points.back();
            const auto i = std::size_t(next - along.begin());
            return Lerp(points[i - 1], points[i],
                        (length - along[i - 1]) / std::max(along[i] - along[i - 1], 1e-5f));
        };
        // Runs from -0.09 to 0.06 and starts again, every 0.3 seconds. The remainder is taken in
        // double first, since a large time would lose its fractions as a float.
        const float start =
            std::fmod(float(std::fmod(Time::Real.Now, 1000.0)) * Pace, DashLength + Gap) -
            DashLength;
        for (float dash = start; dash < along.back(); dash += DashLength + Gap, ++count)
        {
            if (count == _dashes.size())
                _dashes.push_back(Template::Copy(*_dash, GetObject()));
            // Cut off at both ends, so a dash grows out of the start and shrinks into the end.
            const float first = std::max(dash, 0.f),
                        last = std::min(dash + DashLength, along.back());
            _dashes[count]->GetObject().SetActive(true);
            _dashes[count]->SetWidthMultiplier(width);
            _dashes[count]->SetPoints({at(first), at((first + last) / 2), at(last)});
        }
        _rim->SetPoints(points);
        _glow->SetPoints(std::move(points));
    }
    for (; count < _dashes.size(); ++count)
        _dashes[count]->GetObject().SetActive(false);
}

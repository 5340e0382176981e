// Music as it is written in content/music/*.score:
//
//     tempo 112                  quarters a minute        beats 4     swing 0.1     loudness -1
//     hall 1.8                   seconds                  lowers 0.3  (a sound: the music)
//     player lead bassoon around d3 volume -2 pan 0.3 room 0.4 short 0.6 loose 1
//     player snare drum:snare
//     section A
//       chords Dm | Gm A7 | Dm/F
//       lead mf d8 r f4 a'2 | <d f>4> r2. | ...
//       bass p<f = 1...5... | 1.3.5.8.
//       snare = x..o..x.
//       flute as lead +12
//     section B like A           what it names is replaced, and "lead -" is silent
//     play A B A                 once, or from "loop B" on again and again
//
// A score that begins with "like title" is that one with changes: more players, other sections.
// Notes are letters with s for sharp and f for flat, each as near as can be to the one before, or
// an octave off with ' or ,. Numbers are lengths (4 a quarter, 12 a third of one, 2+8 both
// together) and hold on; > is louder, ! shorter. A pattern divides a bar evenly: 1 3 5 7 8 are
// notes of the chord, x all of it, X loud, o soft, - holds on. What is shorter than its section is
// repeated.
#pragma once

#include <string>
#include <vector>

struct Player
{
    std::string Name;
    int Program = 0;   // of the sound font
    int DrumKey = -1;  // of the drum kit it strikes
    int Around = 60;   // the middle of its register
    double Volume = 0; // decibels against the others, whatever the instrument is like
    double Pan = 0, Room = 0.3;
    double Short = 0.92; // share of a note's length that sounds
    double Loose = 1;    // how freely it keeps the beat
};

struct Note
{
    int Player = 0, Key = 60, Strength = 80;
    double Begin = 0, End = 0; // seconds
};

struct Score
{
    std::vector<Player> Players;
    std::vector<Note> Notes; // in order
    double Seconds = 0;
    double LoopFrom = -1; // seconds; below 0: it is played once
    double Loudness = 0;
    double HallSeconds = 1.8;
    double LowersMusic = 1; // to this share, when it is a sound and no music

    // `seed` makes the players human. Errors tell section, player and bar.
    static Score Read(const std::string& text, int seed);
};

// What the music needs of the frame. Only for this folder; the game speaks to Music.
#pragma once

class MusicPlayer
{
public:
    static void Frame(double realSeconds);
    static void ChangeDevice(); // what is playing goes on with the new one, or in silence
    static void Close();
};

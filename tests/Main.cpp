// Tests never touch the files of whoever runs them, nor those of other tests beside them.
#include "engine/storage/OwnFolder.h"

#include <gtest/gtest.h>

int main(int wordCount, char** words)
{
    testing::InitGoogleTest(&wordCount, words);
    const OwnFolder all;
    setenv("TMPDIR", all.Path.c_str(), 1); // so what a killed test leaves behind goes, too
    return RUN_ALL_TESTS();
}

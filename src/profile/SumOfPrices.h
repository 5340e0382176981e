// What it costs to get from one level to another; each step is priced by the level that it leaves.
#pragma once

template <class Price> int SumOfPrices(int from, int to, Price price)
{
    constexpr int HighestLevel = 1000; // higher ones were typed into a save, and not paid for
    int sum = 0;
    for (int level = from; level < to && level < HighestLevel; ++level)
        sum += price(level);
    return sum;
}

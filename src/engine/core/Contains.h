// Whether a list holds something. References are compared by whom they name: who has ended is in no
// list.
#pragma once

template <class List, class T> constexpr bool Contains(const List& list, const T& item)
{
    for (const auto& entry : list)
        if constexpr (requires { entry.Get() == item; })
        {
            if (entry.Get() == item)
                return true;
        }
        else if (entry == item)
            return true;
    return false;
}

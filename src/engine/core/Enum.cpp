#include "engine/core/Enum.h"

#include <algorithm>

namespace
{
thread_local std::vector<int>* _declared = nullptr; // of the enumeration that is being listed
}

EnumNames::Value::Value() : Value(_declared->empty() ? 0 : _declared->back() + 1) {}
EnumNames::Value::Value(int value) : _value(value) { _declared->push_back(value); }

EnumNames::EnumNames(std::string_view declaration, void (*declareValues)())
{
    _declared = &_values;
    declareValues();

    while (_names.size() < _values.size())
    {
        declaration.remove_prefix(declaration.find_first_not_of(" ,"));
        _names.push_back(declaration.substr(0, declaration.find_first_of(" ,=")));
        declaration.remove_prefix(std::min(declaration.find(','), declaration.size()));
    }
}

std::string_view EnumNames::Name(int value) const
{
    auto found = std::find(_values.begin(), _values.end(), value);
    return found == _values.end() ? std::string_view{} : _names[found - _values.begin()];
}

std::optional<int> EnumNames::Find(std::string_view name) const
{
    auto found = std::find(_names.begin(), _names.end(), name);
    return found == _names.end() ? std::nullopt : std::optional(_values[found - _names.begin()]);
}

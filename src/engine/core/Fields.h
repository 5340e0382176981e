// Members that are described once, for everything that reads, writes or copies them: tables, saves,
// templates. A class declares `static void Describe(Fields& field)` and defines it in its source:
//
//     void Unit::Describe(Fields& field)
//     {
//         HittableObject::Describe(field); // the base, which stands first among the bases
//         field("speed", &Unit::_speed);
//     }
#pragma once

#include "engine/core/Enum.h"
#include "engine/core/Json.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Ref.h"
#include "engine/math/Color.h"

#include <algorithm>
#include <bit>
#include <utility>

// One file that is being read: how strictly, and everything that is wrong with it.
class Reading
{
public:
    enum class Mode {
        Strict,  // content
        Tolerant // saves and replies, where the unknown is skipped
    };

    explicit Reading(std::string file, Mode mode = Mode::Strict) : _file(file + ": "), _mode(mode)
    {}

    // Names a place inside the file as long as it lives.
    class Step
    {
    public:
        Step(Reading& reading, std::string_view name);
        Step(Reading& reading, int number);
        ~Step() { _path.resize(_length); }

    private:
        std::string& _path;
        std::size_t _length;
    };

    void Fail(std::string_view reason);
    void FailUnknown(std::string_view what, std::string_view name,
                     const std::vector<std::string_view>& known);
    bool Expect(const Json& json, Json::Type type); // another type is an error
    bool Empties(const Json& json) const // in saves, null says that there is nothing any more
    {
        return !IsStrict() && json.Is(Json::Type::Null);
    }
    bool IsStrict() const { return _mode == Mode::Strict; }
    const std::vector<std::string>& Errors() const { return _errors; }
    void ThrowErrors() const; // all in one, a line each; none: goes on

    Living* Holder = nullptr;       // where references begin to look for their targets
    bool Appends = false;           // the next list keeps what it holds
    std::optional<int> UnknownName; // as what a name is read that nothing has; none: an error

private:
    std::string _file, _path;
    Mode _mode;
    std::vector<std::string> _errors;
};

// Originals and their copies, so that references inside a copied tree stay inside it.
struct Copies
{
    std::vector<std::pair<const Living*, Living*>> Pairs;
    Living* Of(const Living* original) const;
};

// How one type of member is read, written and copied.
struct MemberKind
{
    void (*Read)(const Json& json, void* value, Reading& reading);
    void (*Write)(const void* value, JsonWriter& json);
    void (*Copy)(const void* from, void* to, const Copies& copies);
};

// Made of the functions Read, Write and, where a type may hold references, Relink. They stand
// below; a type that is no record brings its own along, declared beside it.
template <class T>
constexpr MemberKind MemberKindOf{
    [](const Json& json, void* value, Reading& reading) {
        Read(json, *static_cast<T*>(value), reading);
    },
    [](const void* value, JsonWriter& json) { Write(*static_cast<const T*>(value), json); },
    [](const void* from, void* to, const Copies& copies) {
        *static_cast<T*>(to) = *static_cast<const T*>(from);
        Relink(*static_cast<T*>(to), copies);
    }};

// What a const function without arguments answers, for Fields::Computed.
template <class C, class R> C ClassOfFunction(R (C::*)() const);
template <auto Function>
constexpr MemberKind AnswerOf{nullptr,
                              [](const void* record, JsonWriter& json) {
                                  using Class = decltype(ClassOfFunction(Function));
                                  Write((static_cast<const Class*>(record)->*Function)(), json);
                              },
                              nullptr};

// Lengths that files give in sprite pixels, and the program holds in units of the world.
constexpr float PixelsPerUnit = 100;
inline void Rescale(float& length, float factor) { length *= factor; }
inline void Rescale(Vec2& lengths, float factor) { lengths = lengths * factor; }
inline void Rescale(std::vector<Vec2>& lengths, float factor)
{
    for (Vec2& length : lengths)
        Rescale(length, factor);
}
template <class T>
constexpr MemberKind LengthOf{[](const Json& json, void* value, Reading& reading) {
                                  T& length = *static_cast<T*>(value);
                                  Rescale(length, PixelsPerUnit); // parts may be absent
                                  Read(json, length, reading);
                                  Rescale(length, 1 / PixelsPerUnit);
                              },
                              [](const void* value, JsonWriter& json) {
                                  T length = *static_cast<const T*>(value);
                                  Rescale(length, PixelsPerUnit);
                                  Write(length, json);
                              },
                              MemberKindOf<T>.Copy};

class Fields
{
public:
    Fields(void (*describe)(Fields&), void (*noteDefaults)(Fields&));
    Fields(const Fields&) = delete;
    ~Fields();

    struct Field
    {
        std::ptrdiff_t Place;
        const MemberKind* Type;
        bool IsRead = true, IsLeftOutAtDefault = false;
        std::string Default = {};

        void WriteOnly() { IsRead = false; }
        void LeftOutAtDefault() { IsLeftOutAtDefault = true; }
    };

    // A member, under its name in the file.
    template <class C, class M> Field& operator()(std::string_view name, M C::*member)
    {
        return Add(name, std::bit_cast<std::ptrdiff_t>(member), MemberKindOf<M>);
    }

    // A length of something that is seen. Templates give it in sprite pixels.
    template <class C, class M> Field& Length(std::string_view name, M C::*member)
    {
        return Add(name, std::bit_cast<std::ptrdiff_t>(member), LengthOf<M>);
    }

    // Members of a member, which the file has among those of the record around it.
    template <class C, class M> void Inside(M C::*part, void (*describe)(Fields&))
    {
        const auto place = std::bit_cast<std::ptrdiff_t>(part);
        _inside += place;
        describe(*this);
        _inside -= place;
    }

    // The answer of a function: written for others, never read.
    template <auto Function> void Computed(std::string_view name)
    {
        Add(name, 0, AnswerOf<Function>).WriteOnly();
    }

    void Read(const Json& json, void* record, Reading& reading) const;
    void Write(const void* record, JsonWriter& json) const;
    void Copy(const void* from, void* to, const Copies& copies) const;
    void NoteDefaults(const void* record);
    std::string_view NameAt(std::ptrdiff_t place) const; // of the member that begins there

private:
    const Field* Find(std::string_view name, const Reading& reading) const;
    Field& Add(std::string_view name, std::ptrdiff_t place, const MemberKind& kind);

    OrderedMap<std::string_view, Field> _all;
    std::ptrdiff_t _inside = 0; // where the members that are described now begin
};

template <class T> const Fields& FieldsOf()
{
    static const Fields fields(T::Describe, [](Fields& described) {
        if constexpr (!std::is_base_of_v<Living, T>)
        {
            const T defaults{};
            described.NoteDefaults(&defaults);
        }
    });
    return fields;
}

// "_rows" and "Rows" are "rows" in files.
template <std::size_t Length> struct MemberName
{
    char Text[Length]{};
    consteval MemberName(const char (&member)[Length])
    {
        std::copy(member + (member[0] == '_'), member + Length, Text);
        if (Text[0] >= 'A' && Text[0] <= 'Z')
            Text[0] = static_cast<char>(Text[0] - 'A' + 'a');
    }
};
template <MemberName Name> constexpr std::string_view NameInFiles = Name.Text;

// Defines `Describe` of a class whose members are named in files as in the code.
#define DESCRIPTION(Type, Base, ...)                                                               \
    void Type::Describe(Fields& field)                                                             \
    {                                                                                              \
        Base::Describe(field);                                                                     \
        __VA_OPT__(DESCRIBE_ALL(DESCRIBE_MEMBER(Type, __VA_ARGS__)))                               \
    }
#define DESCRIBE_MEMBER(Type, Member, ...)                                                         \
    field(NameInFiles<#Member>, &Type::Member);                                                    \
    __VA_OPT__(DESCRIBE_NEXT NOTHING_YET(Type, __VA_ARGS__))
// A macro doesn't call itself: the next member waits until what surrounds it is read once more.
#define DESCRIBE_NEXT() DESCRIBE_MEMBER
#define NOTHING_YET ()
#define DESCRIBE_ALL(...) READ_FOUR(READ_FOUR(READ_FOUR(READ_FOUR(__VA_ARGS__))))
#define READ_FOUR(...) READ_TWO(READ_TWO(READ_TWO(READ_TWO(__VA_ARGS__))))
#define READ_TWO(...) READ_ONCE(READ_ONCE(READ_ONCE(READ_ONCE(__VA_ARGS__))))
#define READ_ONCE(...) __VA_ARGS__

// --------------------------------------------------------------------------------- known types

template <class T> void Relink(T&, const Copies&) {}

template <class T>
concept IsNumber = std::is_arithmetic_v<T>;
template <class T>
concept IsDescribed = requires(Fields& field)
{
    T::Describe(field);
};

template <IsNumber T> void Read(const Json& json, T& value, Reading& reading)
{
    if constexpr (std::is_same_v<T, bool>)
        value = reading.Expect(json, Json::Type::Bool) ? json.Bool() : value;
    else if constexpr (std::is_floating_point_v<T>)
        value = reading.Expect(json, Json::Type::Real) ? static_cast<T>(json.Real()) : value;
    else if (!reading.Expect(json, Json::Type::Whole))
        return;
    else if (std::in_range<T>(json.Whole()))
        value = static_cast<T>(json.Whole());
    else
        reading.Fail("is out of range");
}
template <IsNumber T> void Write(T value, JsonWriter& json)
{
    if constexpr (std::is_same_v<T, bool>)
        json.Bool(value);
    else if constexpr (std::is_floating_point_v<T>)
        json.Real(value);
    else
        json.Whole(value);
}

void Read(const Json& json, std::string& value, Reading& reading);
inline void Write(const std::string& value, JsonWriter& json) { json.Text(value); }

// Points, sizes and scales as [x, y], cells as [column, row]; colours as "#RRGGBB" or "#RRGGBBAA",
// and as [r, g, b, a] where a part exceeds 1.
void Read(const Json& json, Vec2& value, Reading& reading);
void Write(Vec2 value, JsonWriter& json);
void Read(const Json& json, Cell& value, Reading& reading);
void Write(Cell value, JsonWriter& json);
void Read(const Json& json, Color& value, Reading& reading);
void Write(Color value, JsonWriter& json);

// Enumerations are written as numbers, and read from names as well. As keys of a map they are
// written by name.
std::optional<int> ReadNamed(std::string_view text, const EnumNames* names, Reading& reading);
std::string WriteNamed(int value, const EnumNames* names);

template <IsEnumeration T> void Read(const Json& json, T& value, Reading& reading)
{
    int number = static_cast<int>(value);
    if (json.Is(Json::Type::Text))
        number = ReadNamed(json.Text(), &NamesOf(value), reading).value_or(number);
    else
        Read(json, number, reading);
    value = static_cast<T>(number);
}
template <IsEnumeration T> void Write(T value, JsonWriter& json)
{
    json.Whole(static_cast<int>(value));
}

template <IsDescribed T> void Read(const Json& json, T& value, Reading& reading)
{
    if constexpr (std::is_move_assignable_v<T>)
        if (reading.Empties(json))
        {
            value = T{};
            return;
        }
    FieldsOf<T>().Read(json, &value, reading);
}
template <IsDescribed T> void Write(const T& value, JsonWriter& json)
{
    FieldsOf<T>().Write(&value, json);
}
template <IsDescribed T> void Relink(T& value, const Copies& copies)
{
    FieldsOf<T>().Copy(&value, &value, copies); // onto itself: only the references change
}

// A list is replaced by what is read, or added to where the file says "+Name".
template <class T> void Read(const Json& json, std::vector<T>& list, Reading& reading)
{
    if (reading.Empties(json))
        list.clear();
    if (!reading.Expect(json, Json::Type::List))
        return;
    if (!std::exchange(reading.Appends, false))
        list.clear();
    for (int number = 0; const Json& item : json)
    {
        Reading::Step step(reading, number++);
        T value{};
        Read(item, value, reading);
        list.push_back(std::move(value));
    }
}
template <class T> void Write(const std::vector<T>& list, JsonWriter& json)
{
    json.BeginList();
    for (const T& item : list)
        Write(item, json);
    json.EndList();
}
template <class T> void Relink(std::vector<T>& list, const Copies& copies)
{
    if constexpr (!IsNumber<T>)
        for (T& item : list)
            Relink(item, copies);
}

// What is read is merged into a map. Keys are texts, enumerations or whole numbers.
template <class K> const EnumNames* NamesOfKey()
{
    if constexpr (IsEnumeration<K>)
        return &NamesOf(K{});
    return nullptr;
}
template <class K, class V> void Read(const Json& json, OrderedMap<K, V>& map, Reading& reading)
{
    if (reading.Empties(json))
        map.Clear();
    if (!reading.Expect(json, Json::Type::Map))
        return;
    for (const Json& member : json)
    {
        Reading::Step step(reading, member.Name());
        if constexpr (std::is_same_v<K, std::string>)
            Read(member, map[member.Name()], reading);
        else if (auto key = ReadNamed(member.Name(), NamesOfKey<K>(), reading))
            Read(member, map[static_cast<K>(*key)], reading);
    }
}
template <class K, class V> void Write(const OrderedMap<K, V>& map, JsonWriter& json)
{
    json.BeginMap();
    for (const auto& [key, value] : map)
    {
        if constexpr (std::is_same_v<K, std::string>)
            json.Name(key);
        else
            json.Name(WriteNamed(static_cast<int>(key), NamesOfKey<K>()));
        Write(value, json);
    }
    json.EndMap();
}
template <class K, class V> void Relink(OrderedMap<K, V>& map, const Copies& copies)
{
    for (auto& entry : map)
        Relink(entry.Value, copies);
}

// What may be missing is null in the file.
template <class T> void Read(const Json& json, std::optional<T>& value, Reading& reading)
{
    if (json.Is(Json::Type::Null))
        value.reset();
    else // Clang finds no emplace() for a record within a record
        Read(json, value ? *value : *(value = T{}), reading);
}
template <class T> void Write(const std::optional<T>& value, JsonWriter& json)
{
    value ? Write(*value, json) : json.Null();
}
template <class T> void Relink(std::optional<T>& value, const Copies& copies)
{
    if (value)
        Relink(*value, copies);
}

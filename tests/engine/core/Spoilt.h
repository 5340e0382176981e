// JSON texts in which a few names and values are others than they should be. Mostly they can still
// be read.
#pragma once

#include "engine/math/Random.h"

#include <string>
#include <string_view>
#include <vector>

struct Piece
{
    std::size_t Begin, End;
    bool IsName;
};

// All names and values of a sound text, also those that lie within others.
inline std::vector<Piece> PiecesOf(std::string_view json)
{
    std::vector<Piece> pieces;
    std::vector<std::size_t> open;
    for (std::size_t at = 0; at < json.size(); ++at)
    {
        const char first = json[at];
        if (first == '{' || first == '[')
            open.push_back(at);
        else if (first == '}' || first == ']')
        {
            pieces.push_back({open.back(), at + 1, false});
            open.pop_back();
        }
        else if (first == '"')
        {
            const auto begin = at;
            for (++at; json[at] != '"'; ++at)
                at += json[at] == '\\';
            pieces.push_back({begin, at + 1, json.substr(at + 1).starts_with(':')});
        }
        else if (std::string_view(":, \n").find(first) == std::string_view::npos)
        {
            const auto end = json.find_first_of(",]} \n", at);
            pieces.push_back({at, end, false});
            at = end - 1;
        }
    }
    return pieces;
}

inline std::string Spoilt(std::string text, int faults, Random& random)
{
    static constexpr const char* Names[] = {"\"40\"", "\"-1\"", "\"2147483647\"", "\"\""};
    static constexpr const char* Values[] = {"-1",
                                             "0",
                                             "3",
                                             "40",
                                             "100000",
                                             "2147483647",
                                             "-2147483648",
                                             "1e300",
                                             "-0.5",
                                             "false",
                                             "null",
                                             "\"40\"",
                                             "\"\"",
                                             "[]",
                                             "{}",
                                             "{\"-7\": 41}",
                                             "9223372036854775807",
                                             "-9223372036854775808"};
    for (; faults > 0; --faults)
    {
        const auto pieces = PiecesOf(text);
        const auto any = [&](const auto& list) {
            return list[static_cast<std::size_t>(random.Next(static_cast<int>(std::size(list))))];
        };
        const Piece piece = any(pieces), other = any(pieces);
        const bool isCopy = random.Next(4) == 0 && piece.IsName == other.IsName;
        text.replace(piece.Begin, piece.End - piece.Begin,
                     isCopy         ? text.substr(other.Begin, other.End - other.Begin)
                     : piece.IsName ? any(Names)
                                    : any(Values));
    }
    return text;
}

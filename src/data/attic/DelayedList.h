// A list that may be changed while others walk it: changes wait until its owner lets them in.
#pragma once

#include <algorithm>
#include <stdexcept>
#include <utility>
#include <vector>

// All that reads sees the list as it was after the last ProcessPending.
template <class T> class DelayedList
{
public:
    DelayedList() : _items(&_own) {}
    DelayedList(std::size_t capacity, std::size_t changeCapacity) : DelayedList()
    {
        _own.reserve(capacity);
        _changes.reserve(changeCapacity);
    }
    // Changes go into a list of the caller's, which must outlive this one.
    explicit DelayedList(std::vector<T>& items, std::size_t changeCapacity = 0) : _items(&items)
    {
        _changes.reserve(changeCapacity);
    }
    DelayedList(const DelayedList&) = delete;
    DelayedList& operator=(const DelayedList&) = delete;

    void Add(T item) { _changes.push_back({Action::Add, std::move(item)}); }
    template <class Items> void AddRange(const Items& items)
    {
        for (const auto& item : items)
            Add(item);
    }
    // Takes out the first one that equals the item then, if there is any.
    bool Remove(T item)
    {
        _changes.push_back({Action::Remove, std::move(item)});
        return true;
    }
    void RemoveAt(std::size_t index) { Remove(_items->at(index)); }
    void Clear() // changes that wait are forgotten, those that follow are not
    {
        _changes.clear();
        _changes.push_back({Action::Clear, {}});
    }

    void ProcessPending()
    {
        for (Change& change : std::exchange(_changes, {}))
            Apply(change);
    }
    void ClearPending() { _changes.clear(); }
    void ClearInstantly()
    {
        _items->clear();
        _changes.clear();
    }

    std::size_t Count() const { return _items->size(); }
    const T& operator[](std::size_t index) const { return _items->at(index); }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    int IndexOf(const T& item) const // -1: nowhere
    {
        auto found = std::find(begin(), end(), item);
        return found == end() ? -1 : static_cast<int>(found - begin());
    }
    const std::vector<T>& BackingList() const { return *_items; }
    auto begin() const { return BackingList().begin(); }
    auto end() const { return BackingList().end(); }

    [[noreturn]] void Insert(std::size_t, const T&)
    {
        throw std::logic_error("Inserting at a specific index is not supported.");
    }

private:
    enum class Action { Add, Remove, Clear };
    struct Change
    {
        Action What;
        T Value;
    };

    void Apply(Change& change)
    {
        if (change.What == Action::Add)
            _items->push_back(std::move(change.Value));
        else if (change.What == Action::Clear)
            _items->clear();
        else if (auto found = std::find(_items->begin(), _items->end(), change.Value);
                 found != _items->end())
            _items->erase(found);
    }

    std::vector<T> _own;
    std::vector<T>* _items;
    std::vector<Change> _changes;
};

template <class T> struct ItemWithWeight
{
    T Item{};
    float Weight = 0;
};

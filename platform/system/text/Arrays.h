#pragma once

#include <algorithm>
#include <vector>

// The array type of the host's interfaces.
template <class T>
class XoArray : public std::vector<T> {
public:
    using std::vector<T>::vector;
    XoArray() = default;
    XoArray(const std::vector<T>& other) : std::vector<T>(other) {}
    XoArray(std::vector<T>&& other) noexcept : std::vector<T>(std::move(other)) {}

    int length() const { return static_cast<int>(this->size()); }
    bool isEmpty() const { return this->empty(); }
    void append(const T& item) { this->push_back(item); }
    void append(T&& item) { this->push_back(std::move(item)); }
    void append(const XoArray& other) {
        const size_t count = other.size();  // `other` may be this array itself.
        // Reserving only the exact size would make a loop of appends quadratic.
        if (this->size() + count > this->capacity())
            this->reserve(std::max(this->size() + count, 2 * this->capacity()));
        for (size_t i = 0; i < count; ++i)
            this->push_back(other[i]);
    }

    // Returns the index of the first equal item, or -1.
    int find(const T& item) const {
        const auto at = std::find(this->begin(), this->end(), item);
        return at == this->end() ? -1 : static_cast<int>(at - this->begin());
    }
    bool contains(const T& item) const { return find(item) >= 0; }
    // Removes the first equal item. Returns false if there is none.
    bool remove(const T& item) {
        const int index = find(item);
        if (index >= 0)
            removeAt(index);
        return index >= 0;
    }
    // Does nothing if the index is out of range.
    void removeAt(int index) {
        if (index >= 0 && index < length())
            this->erase(this->begin() + index);
    }
};

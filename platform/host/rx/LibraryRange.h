// Lets registries forget what a module has registered when its library is unloaded:
//
//   std::vector<Filter> filters;  // functions of modules
//   const XoRxLeftoverCheck forgetsFilters(L"an edge filter", [](const XoRxLibraryRange& library) {
//       return library.eraseFrom(filters);
//   });
//
// Registries of objects that they don't own can be an XoReactorList instead, which also forgets deleted objects.
#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <string>
#include <typeinfo>
#include <vector>

class XoRxClass;

// The range of addresses that one loaded library occupies.
class XoRxLibraryRange {
public:
    static XoRxLibraryRange around(const void* addressInside);

    bool contains(const void* address) const;
    // Returns whether the function or lambda that `function` holds is defined in the library, or is called through code
    // of the library because that has created `function`.
    template <class Result, class... Args>
    bool contains(const std::function<Result(Args...)>& function) const {
        if (function && containsCode(&function, sizeof function))
            return true;
        if (auto* plain = function.template target<Result (*)(Args...)>())
            return contains(reinterpret_cast<const void*>(*plain));
        const std::type_info& type = function.target_type();
        const void* stored = nullptr;
        if (*type.name() == 'P')  // A pointer to a function with other parameters, which is stored at the beginning.
            std::memcpy(&stored, &function, sizeof stored);
        return contains(stored ? stored : &type);
    }

    // Returns whether a polymorphic object is stored in the library or has a class that is defined there. Also works
    // after the library was closed: it reads only the object's first word, and only if the object is stored elsewhere.
    bool owns(const void* object) const;
    bool owns(const XoRxClass* record) const;  // whether the class is defined in the library
    template <class Result, class... Args>
    bool owns(Result (*function)(Args...)) const {
        return contains(reinterpret_cast<const void*>(function));
    }
    template <class Pointer>
    requires requires(const Pointer& pointer) { pointer.get(); }
    bool owns(const Pointer& pointer) const { return owns(pointer.get()); }

    template <class Result, class... Args>
    bool owns(const std::function<Result(Args...)>& function) const {
        return contains(function);
    }

    // Sets a function, class or object to null if it belongs to the library, and returns how many those were: 0 or 1.
    template <class Part>
    size_t clear(Part& part) const {
        if (!owns(part))
            return 0;
        part = nullptr;
        return 1;
    }
    // Removes the entries that belong to the library, and returns how many those were. `part` gets the function, class
    // or object from an entry.
    template <class Entries, class Part = std::identity>
    size_t eraseFrom(Entries& entries, Part part = {}) const {
        return std::erase_if(entries, [&](const auto& entry) { return owns(std::invoke(part, entry)); });
    }

private:
    bool containsCode(const void* function, size_t size) const;

    std::vector<std::pair<uintptr_t, uintptr_t>> m_segments;
};

// A static object beside each registry of functions, classes or objects of modules. Before a library is closed, the
// checks of all other libraries remove what belongs to it.
class XoRxLeftoverCheck {
public:
    using Remove = std::vector<std::wstring> (*)(const XoRxLibraryRange& library);
    using Count = size_t (*)(const XoRxLibraryRange& library);
    // `remove` returns a name for each thing that it removed, under which it is reported as left behind.
    explicit XoRxLeftoverCheck(Remove remove);
    // `remove` returns how many things it removed, and `what` names one of them. With null nothing is reported, because
    // modules needn't unregister these things themselves.
    XoRxLeftoverCheck(const wchar_t* what, Count remove);
    ~XoRxLeftoverCheck();
    XoRxLeftoverCheck(const XoRxLeftoverCheck&) = delete;
    XoRxLeftoverCheck& operator=(const XoRxLeftoverCheck&) = delete;

    static void runAll(const XoRxLibraryRange& library, void (*report)(const std::wstring& what));

private:
    std::function<std::vector<std::wstring>(const XoRxLibraryRange&)> m_remove;
};

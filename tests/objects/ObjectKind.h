// The kinds of objects on which every treatment is tried. To add a kind, add a row to Kinds.cpp.
#pragma once

#include <ostream>
#include <string>
#include <string_view>
#include <vector>

struct ObjectKind {
    const char* name;  // Letters only, since it becomes part of the test's name.
    // Makes the objects in a new drawing, as docs/scripts.md describes. Points must be given in the user coordinate
    // system.
    std::string script;
    const char* result;  // A part of what the program then says about one of the objects.
    // Where a treatment rightly makes a difference.
    struct Exception {
        std::string_view treatment;
        std::string_view lines;  // Lines of descriptions and pictures that begin like this are not compared.
        const char* reason;
    };
    std::vector<Exception> exceptions = {};

    friend std::ostream& operator<<(std::ostream& out, const ObjectKind& kind) { return out << kind.name; }
};

extern const std::vector<ObjectKind> kObjectKinds;

// Called only by other modules.
// Asks for keywords repeatedly and runs the handler of each one.
#pragma once

#include "ui/cmd/keywords/KeywordArray.h"

class ZelUiKeywordLoop {
public:
    class Handler {
    public:
        virtual ~Handler() = default;
        virtual int run() = 0;  // 0 to ask again, any other number to end the loop
    };

    void run();
    int runPicked();  // runs the handler of the last keyword again; returns 3 if there is none

    std::vector<Handler*> handlers;  // parallel to the keywords
    ZelKeywordArray* keywords = nullptr;
    ZelRmCString message;
    ZelRmCString defaultKeyword;  // if not empty, Enter picks the default of `keywords`, whose name `run` stores here
    bool isNullAllowed = false;
    int32_t pickedIndex = -1;
};

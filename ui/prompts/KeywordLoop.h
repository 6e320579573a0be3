// Asks for a keyword again and again and hands each one to its handler.
#pragma once

#include "ui/cmd/keywords/KeywordArray.h"

class ZelUiKeywordLoop {
public:
    class Handler {
    public:
        virtual ~Handler() = default;
        virtual int run() = 0;  // 0: the loop asks again
    };

    void run();
    int runPicked();  // of the keyword picked last; 3 without one

    std::vector<Handler*> handlers;  // parallel to the keywords
    ZelKeywordArray* keywords = nullptr;
    ZelRmCString message;
    ZelRmCString defaultKeyword;  // any text: Enter takes the keyword that is marked as default, which then stands here
    bool isNullAllowed = false;
    int32_t pickedIndex = -1;
};

#pragma once

// Registers COMPARE, -COMPARE and COMPARECLOSE for as long as it lives.
class ZelCompanionCompareCommands {
public:
    ZelCompanionCompareCommands();
    ~ZelCompanionCompareCommands();
    ZelCompanionCompareCommands(const ZelCompanionCompareCommands&) = delete;
    ZelCompanionCompareCommands& operator=(const ZelCompanionCompareCommands&) = delete;
};

// Simulates a computer whose memory runs out.
#pragma once

#include <cstdint>

class FullMemory {
public:
    // After `left` more allocations, memory is full until the program releases some of its reserve.
    explicit FullMemory(int64_t left);
    ~FullMemory();
    FullMemory(const FullMemory&) = delete;
    FullMemory& operator=(const FullMemory&) = delete;

    static int64_t allocations();  // since the program was started
};

#pragma once

#include <chrono>
#include <cstdlib>
#include <vector>

// Returns the numbers on the command line, or `defaults` if there are none.
inline std::vector<int> countsFrom(int argc, char** argv, const std::vector<int>& defaults) {
    std::vector<int> counts;
    for (int i = 1; i < argc; ++i)
        counts.push_back(std::atoi(argv[i]));
    return counts.empty() ? defaults : counts;
}

// Returns how long the work took.
template <class Work>
double milliseconds(const Work& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

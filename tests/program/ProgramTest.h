// Runs the program as a separate process, with a temporary folder as its working directory.
#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <filesystem>
#include <fstream>

// Each test gets its folder when it is constructed and loses it with everything in it when
// destroyed; run() starts the program there and file() puts its input there.
class Program : public testing::Test {
protected:
    struct Result {
        int exitCode;
        std::string output;
    };

    Program() { std::filesystem::create_directories(m_folder); }
    ~Program() override { std::filesystem::remove_all(m_folder); }

    const std::filesystem::path& folder() const { return m_folder; }
    static std::string program() { return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "morvane"; }

    std::string file(const char* name, const std::string& text) {
        // The temporary stream is closed at the end of this statement, so the text is complete
        // before a program reads it.
        std::ofstream(m_folder / name) << text;
        return m_folder / name;
    }
    std::string contents(const char* name) const {
        std::ifstream in(m_folder / name);
        return {std::istreambuf_iterator<char>(in), {}};
    }

    // `setUp` is shell code that runs first.
    Result run(const std::string& arguments, const std::string& typed = "", const std::string& setUp = "") {
        // The arguments stay unquoted so that the shell splits them, and 2>&1 puts error messages
        // into the same text.
        const std::string command = "cd " + m_folder.string() + "; " + setUp + "'" + program() + "' " + arguments +
                                    " <" + file("typed", typed) + " 2>&1";
        Result result;
        FILE* const pipe = popen(command.c_str(), "r");
        char buffer[4096];
        for (size_t count; (count = fread(buffer, 1, sizeof buffer, pipe)) > 0;)
            result.output.append(buffer, count);
        const int status = pclose(pipe);
        // -1 marks a program that a signal ended, which no exit status can equal.
        result.exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        return result;
    }

private:
    std::filesystem::path m_folder = std::filesystem::temp_directory_path() / ("program-" + std::to_string(getpid()));
};

// Where the lines of a script or of the user come from.
#pragma once

#include <optional>
#include <string>

struct InputLine {
    enum class Kind { Text, Cancel, End };
    Kind kind = Kind::End;
    std::wstring text{};
};

// Reads a script file or a pipe. A stop signal counts as the end of the input.
class LineSource {
public:
    explicit LineSource(int descriptor) : m_descriptor(descriptor) {}  // The descriptor stays the caller's.
    virtual ~LineSource() = default;
    LineSource(const LineSource&) = delete;
    LineSource& operator=(const LineSource&) = delete;

    virtual InputLine read();
    virtual bool isTerminal() const { return false; }
    // Returns whether the user wants to end what is at work now. Doesn't wait for input.
    virtual bool isCancelPending();

protected:
    // Returns none at the end of the input, and if a signal arrives first.
    std::optional<char> nextByte();
    void putBack() { --m_position; }  // The byte that was read last.
    void discardBuffer() { m_position = m_buffer.size(); }
    bool hasEnded() const;
    bool isByteComing(int milliseconds) const;
    // Discards what has been typed up to the last such key that none of the others follows. Returns false if there is
    // none.
    bool skipPastLast(char key, std::string_view unlessFollowedBy);
    int descriptor() const { return m_descriptor; }

private:
    bool readMore();

    int m_descriptor;
    std::string m_buffer;
    size_t m_position = 0;
    bool m_hasEnded = false;
    bool m_isAtStart = true;
};

// FileWriter writes files on a thread of its own, one after the other in the order in which they were given, so that no
// frame waits for the disk.
//   FileWriter::Start([path, text] { return Files::WriteDurably(path, text); });
// Only the main thread may use it.
#pragma once
#include <functional>

#include "engine/files/Files.h"

namespace game {

class FileWriter {
public:
    using Write = std::function<FileResult()>;
    using OnWritten = std::function<void(const FileResult&)>;

    // The second function gets the result on the main thread, in a later frame or in Finish.
    static void Start(Write write, OnWritten onWritten = &LogFailure);

    // Is true until everybody has got their result.
    static bool IsBusy();

    // Waits until all is written. The game does so when it pauses or ends, and while a player logs in.
    static void Finish();

private:
    static void LogFailure(const FileResult& result);
};

}  // namespace game

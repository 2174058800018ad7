// Makes the assets ready for the game: bake SOURCE OUT. Copies what changed.
#include <cstdio>
#include <exception>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

void CopyChanged(const fs::path& source, const fs::path& out)
{
    // The iterator yields a folder before what is in it, so the folder exists in the output by the
    // time its files are copied.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(source)) {
        const fs::path to = out / fs::relative(entry.path(), source);
        if (entry.is_directory()) {
            fs::create_directories(to);
        } else if (!fs::exists(to) || fs::last_write_time(to) != entry.last_write_time()) {
            fs::copy_file(entry.path(), to, fs::copy_options::overwrite_existing);
            // The copy takes over the time of its source. Without this the times would differ at
            // the next run, and every file would be copied again.
            fs::last_write_time(to, entry.last_write_time());
        }
    }
}

} // namespace

int main(int argc, char** argv)
{
    // Wrong usage ends with 2, a failure while copying with 1.
    if (argc != 3) {
        std::fputs("usage: bake SOURCE OUT\n", stderr);
        return 2;
    }
    try {
        CopyChanged(argv[1], argv[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "bake: %s\n", error.what());
        return 1;
    }
}

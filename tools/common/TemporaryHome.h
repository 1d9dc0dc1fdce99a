#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

/** A home folder of its own for a program that runs the plug-in, so that the user's presets and settings stay as they
    are. Create it before the framework; it takes all its files with it. */
class TemporaryHome
{
public:
    TemporaryHome()
    {
        if (mkdtemp (path.data()) == nullptr)
            throw std::runtime_error ("no temporary folder");
        setenv ("HOME", path.c_str(), 1);
    }
    ~TemporaryHome()
    {
        std::error_code ignored;
        std::filesystem::remove_all (path, ignored);
    }
    TemporaryHome (const TemporaryHome&) = delete;
    TemporaryHome& operator= (const TemporaryHome&) = delete;

private:
    std::string path = (std::filesystem::temp_directory_path() / "calyth-XXXXXX").string();
};

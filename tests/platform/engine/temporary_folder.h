/*
 * Makes a uniquely named directory under the system's temporary path when constructed, and deletes
 * it with all its contents when destroyed. Copying is barred, because two owners would delete the
 * same tree.
 */
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

namespace test {

// A folder of its own for a test, gone with it.
class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string name = std::filesystem::temp_directory_path() / "client-test-XXXXXX";
        m_path = mkdtemp(name.data());
    }
    ~TemporaryFolder() {
        // The overload with an error code keeps a failed removal from throwing out of the
        // destructor.
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::string& Path() const { return m_path; }
    std::string operator/(const std::string& name) const { return m_path + "/" + name; }

  private:
    std::string m_path;
};

}  // namespace test

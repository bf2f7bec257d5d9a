/*
 * Creates a uniquely named folder under the system's temporary directory and removes it with its
 * content on destruction.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

// A folder of its own for each test, gone afterwards.
class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "client-test-XXXXXX").string();
        // mkdtemp replaces the six X in place, so name must be writable.
        m_path = mkdtemp(name.data());
    }
    ~TemporaryFolder() {
        // With an error code remove_all reports failures without throwing, which would end the
        // program here.
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    // A copy would remove the same folder a second time.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::string& Path() const { return m_path; }
    std::string operator/(const std::string& name) const { return m_path + "/" + name; }

  private:
    std::string m_path;
};

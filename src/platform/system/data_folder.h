#pragma once

#include <string>

namespace engine {

// Keeps the device's data folder for this process as long as it lives. While another one runs in it, the
// process gets a folder beside it: two clients in one folder would spoil each other's files. Where no data
// can be kept, an error says why.
class DataFolder {
  public:
    DataFolder();
    ~DataFolder();
    DataFolder(const DataFolder&) = delete;
    DataFolder& operator=(const DataFolder&) = delete;

    // Keeps the folder for a program that takes the place of this one, and for all that it starts: they find
    // its name in the environment variable CLIENT_DATA_FOLDER. Returns only when there is no such program.
    void Become(char** command);

  private:
    int m_lock = -1;
};

}  // namespace engine

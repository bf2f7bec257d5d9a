#pragma once

namespace engine {

// Keeps the device's data folder for this process as long as it lives. While another one runs in it, the
// process gets a folder beside it: two clients in one folder would spoil each other's files.
class DataFolder {
  public:
    DataFolder();
    ~DataFolder();
    DataFolder(const DataFolder&) = delete;
    DataFolder& operator=(const DataFolder&) = delete;

  private:
    int m_lock = -1;
};

}  // namespace engine

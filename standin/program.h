#pragma once

#include <functional>
#include <map>
#include <string>

namespace standin {

// What the server programs have in common: options of the form "--name value", and a life until they are
// told to end or the process that started them is gone.
class Program {
  public:
    // Exits with the help text when an option is not one of those named.
    Program(int count, char** arguments, std::map<std::string, std::string> options);

    const std::string& Text(const std::string& option) const { return m_values.at(option); }
    int Number(const std::string& option) const;

    // Starts the server, writes what it says of itself (a JSON object) to the file of the option "ready", and
    // waits for the end. The exit status.
    int Run(const std::function<std::string()>& start) const;

  private:
    std::map<std::string, std::string> m_values;
};

}  // namespace standin

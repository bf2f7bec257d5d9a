#pragma once

#include <optional>
#include <set>
#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/system/web_request.h"

namespace engine {

// A web page over the client's own picture. The stand-in fetches pages but draws none; Follow is the player's
// tap on a link.
class WebView : public Component {
  public:
    // A link with a scheme of ours was followed: it is told instead of opened.
    Event<const std::string& /*url*/> onMessage;
    Event<int /*status, 0: no answer*/, const std::string& /*url*/> onPageFinished;
    // Answers whether the player may close the view.
    Function<bool()> onShouldClose;

    Rectangle frame;  // pixels from the upper left corner
    bool showSpinner = true;
    Color backgroundColor;

    void AddScheme(const std::string& scheme) { m_schemes.insert(scheme); }
    void Load(const std::string& url);
    void Follow(const std::string& url);
    void Show() { m_shown = true; }
    void Hide() { m_shown = false; }
    bool IsShown() const { return m_shown; }
    const std::string& Url() const { return m_url; }
    // The player's wish to close it.
    void Close();

    void Update() override;

  private:
    std::set<std::string> m_schemes;
    std::string m_url;
    bool m_shown = false;
    std::optional<WebRequest> m_fetch;  // none once the page is told
};

}  // namespace engine

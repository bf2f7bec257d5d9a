#include "platform/services/web_view.h"

#include "platform/engine/url_text.h"
#include "platform/engine/web_request.h"

namespace engine {

void WebView::Load(const std::string& url) {
    m_fetch.Stop();
    m_url = EscapeUri(url);
    m_fetch = Run(Fetch(m_url));
}

Step WebView::Fetch(std::string url) {
    const WebRequest request(url);
    while (!request.IsDone())
        co_await NextFrame{};
    onPageFinished(request.Status(), url);
}

void WebView::Follow(const std::string& url) {
    const std::string scheme = url.substr(0, url.find(':'));
    if (m_schemes.contains(scheme))
        onMessage(url);
    else
        Load(url);
}

void WebView::Close() {
    if (!onShouldClose || onShouldClose()) Hide();
}

}  // namespace engine

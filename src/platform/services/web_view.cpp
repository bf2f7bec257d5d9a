#include "platform/services/web_view.h"

#include "platform/system/url_text.h"

namespace engine {

void WebView::Load(const std::string& url) {
    m_url = EscapeUri(url);
    m_fetch.emplace(m_url);
}

// While its object is switched off, the view keeps the answer.
void WebView::Update() {
    if (!m_fetch || !m_fetch->IsDone()) return;
    const int status = m_fetch->Status();
    m_fetch.reset();
    onPageFinished(status, std::string(m_url));  // the listener may load the next page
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

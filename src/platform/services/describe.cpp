/*
 * Registers the web view as a component under the names that scripts use for its members. The
 * strings are the contract: changing one breaks the scripts that use it, even if the C++ member
 * keeps its name.
 */
#include "platform/services/describe.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "platform/services/web_view.h"

namespace engine {

void Describe(Class<WebView>& c) {
    c.Base<Component>()
        .State("frame", &WebView::frame)
        .State("backgroundColor", &WebView::backgroundColor)
        .ReadOnly("isShown", &WebView::IsShown)
        .ReadOnly("url", &WebView::Url)
        .Method("Load", &WebView::Load)
        .Method("Follow", &WebView::Follow)
        .Method("Show", &WebView::Show)
        .Method("Hide", &WebView::Hide)
        .Method("Close", &WebView::Close)
        .ForScripts();
}

void DescribeServices() {
    DescribeAll<WebView>();
}

}  // namespace engine

/*
 * Gives the engine names for the text components: the documents, the native edit boxes and the
 * handler of plugin messages. Each Describe overload covers one class, and DescribeText passes all
 * five to DescribeAll.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_label.h"
#include "ui/describe_ui.h"
#include "ui/text/my_native_edit_box.h"
#include "ui/text/native_edit_box.h"
#include "ui/text/zr_dyn_doc.h"
#include "ui/text/zr_view_doc.h"

namespace game {

using engine::Class;
using engine::Component;

void Describe(Class<ZRDynDoc>& c) {
    c.Base<Component>()
        .Field("m_doc", &ZRDynDoc::m_doc)
        .Field("m_id", &ZRDynDoc::m_id)
        .Field("m_label", &ZRDynDoc::m_label)
        .Method("SetLocalText", &ZRDynDoc::SetLocalText);
}

// Of the classes here, this is the one marked with ForScripts.
void Describe(Class<ZRViewDoc>& c) {
    c.Base<Component>()
        .Field("m_doc", &ZRViewDoc::m_doc)
        .Method("Init", &ZRViewDoc::Init)
        .Method("GetIdList", &ZRViewDoc::GetIdList)
        .Method("SetTexts", &ZRViewDoc::SetTexts)
        .ForScripts();
}

void Describe(Class<PluginMsgHandler>& c) {
    c.Base<Component>().Method("OnMsgFromPlugin", &PluginMsgHandler::OnMsgFromPlugin);
}

// KeyBoardChanged is read through IsKeyBoardChanged and has no setter, unlike the fields above it.
void Describe(Class<NativeEditBox>& c) {
    c.Base<Component>()
        .Field("bInvalidChange", &NativeEditBox::bInvalidChange)
        .Field("withDoneButton", &NativeEditBox::withDoneButton)
        .Field("withClearButton", &NativeEditBox::withClearButton)
        .Field("returnKeyType", &NativeEditBox::returnKeyType)
        .Field("widget_trans", &NativeEditBox::widget_trans)
        .ReadOnly("KeyBoardChanged", &NativeEditBox::IsKeyBoardChanged);
}

void Describe(Class<MyNativeEditBox>& c) {
    c.Base<Component>().Field("withDoneButton", &MyNativeEditBox::withDoneButton);
}

// A class added to this list needs its own Describe overload, and an overload whose class isn't
// listed is not passed on by this function.
void DescribeText() {
    engine::DescribeAll<ZRDynDoc, ZRViewDoc, PluginMsgHandler, NativeEditBox, MyNativeEditBox>();
}

}  // namespace game

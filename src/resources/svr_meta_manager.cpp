/*
 * Keeps the latest meta table of the session and starts a content reload when the table asks for
 * it. A bus message leads to UpdateMeta, which pops the table, drops it if its sequence number
 * isn't newer, stores it and lets ReloadIfAsked decide. The is_new flag stays set until
 * TakeNewMeta clears it.
 */
#include "resources/svr_meta_manager.h"

#include "core/bus/bin_database.h"
#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/settings/config_util.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

constexpr const char* kTable = "op_new_meta";

struct Meta {
    JSONObject data;
    // Below zero, so that a first table numbered 0 still counts as newer.
    int64_t last_seq = -1;
    bool is_new = false;
};

SessionPart<Meta> s_meta;

void OnTable(const engine::Table&) {
    SvrMetaManager::UpdateMeta();
}

}  // namespace

void SvrMetaManager::Init() {
    MetaVersion = ConfigUtil::GetMetaVersion();
    MsgManager::AddListener("data:action_op_new_meta_update", Messenger::TableCallback(OnTable));
}

void SvrMetaManager::UpdateMeta() {
    const BinDatabase::Item item = BinDatabase::PopTable(kTable);
    if (!item) return;
    Debuger::Log("svr_meta has update data = " + item->m_data);
    // After number 7, another 7 or a late 5 is dropped. It has been popped by then, so it doesn't
    // come back.
    if (item->m_data_seq <= s_meta->last_seq) return;
    SetMetaData(item->m_data);
    s_meta->last_seq = item->m_data_seq;
    ReloadIfAsked();
}

void SvrMetaManager::ReloadIfAsked() {
    if (s_meta->is_new && BinDatabase::LoginOver() && GetMetaData().GetLong("reload_flag") == 1)
        AssetUpdateManager::LoadMeta();
}

const JSONObject& SvrMetaManager::GetMetaData() {
    return s_meta->data;
}

void SvrMetaManager::SetMetaData(std::string_view bindata) {
    const JSONObject data(bindata, false);
    // Text that gives no JSON value is stored as a default JSONObject, and still counts as new.
    s_meta->data = data ? data : JSONObject();
    s_meta->is_new = true;
}

bool SvrMetaManager::HasNewMeta() {
    // Takes in a waiting table first, so this query can itself start a reload.
    UpdateMeta();
    return s_meta->is_new;
}

const JSONObject& SvrMetaManager::TakeNewMeta() {
    s_meta->is_new = false;
    return s_meta->data;
}

}  // namespace game

#include "core/files/describe_files.h"

#include "core/bus/bin_database.h"
#include "core/bus/timer_manager.h"
#include "core/files/zr_file_util.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace game {

void Describe(engine::Class<ZRFileUtil>& c) {
    c.Static("CreateDirectory", &ZRFileUtil::CreateDirectory)
        .Static("ExistDirectory", &ZRFileUtil::ExistDirectory)
        .Static("ExistFile", &ZRFileUtil::ExistFile)
        .Static("DeleteFile", &ZRFileUtil::DeleteFile)
        .Static("AppendString", &ZRFileUtil::AppendString)
        .Static("SaveString", &ZRFileUtil::SaveString)
        .Static("LoadString", &ZRFileUtil::LoadString)
        .Static("SaveBytes", &ZRFileUtil::SaveBytes)
        .Static("LoadBytes", &ZRFileUtil::LoadBytes)
        .Static("SaveEncryptString", &ZRFileUtil::SaveEncryptString)
        .Static("LoadEncryptString", &ZRFileUtil::LoadEncryptString)
        .Static("LoadStreamingAssetsString", &ZRFileUtil::LoadStreamingAssetsString)
        .Static("LoadStreamingAssetsBytes", &ZRFileUtil::LoadStreamingAssetsBytes)
        .ForScripts();
}

void Describe(engine::Class<BinTableItem>& c) {
    c.Constructor<>()
        .Field("m_data_seq", &BinTableItem::m_data_seq)
        .Field("m_update_type", &BinTableItem::m_update_type)
        .Field("m_data", &BinTableItem::m_data)
        .ForScripts();
}

void Describe(engine::Class<BinDatabase>& c) {
    c.Static("Init", &BinDatabase::Init)
        .Static("UnInit", &BinDatabase::UnInit)
        .Static("AddTable", &BinDatabase::AddTable)
        .Static("GetSeqNo", &BinDatabase::GetSeqNo)
        .Static("GetTable", &BinDatabase::GetTable)
        .Static("PopTable", &BinDatabase::PopTable)
        .Static("SetTableSeqCbk", &BinDatabase::SetTableSeqCbk)
        .Static("FinishOneNetProtocol", &BinDatabase::FinishOneNetProtocol)
        .Static("RemoveTableNameListByNodeType", &BinDatabase::RemoveTableNameListByNodeType)
        .Static("GetUpdateTableNameList", &BinDatabase::UpdateTableNameListForScripts)
        .Static("ClearUpdateTableNameList", &BinDatabase::ClearUpdateTableNameList)
        .Static("SyncGameTime", &BinDatabase::SyncGameTime)
        .StaticAccessor("ServerId", &BinDatabase::ServerId, &BinDatabase::SetServerId)
        .StaticAccessor("UserId", &BinDatabase::UserId, &BinDatabase::SetUserId)
        .StaticAccessor("LoginOver", &BinDatabase::LoginOver, &BinDatabase::SetLoginOver)
        .StaticField("m_set_table_seq_cbk", &BinDatabase::m_set_table_seq_cbk)
        .StaticField("m_sync_precise_game_time_func", &BinDatabase::m_sync_precise_game_time_func)
        .StaticField("m_sync_precise_time", &BinDatabase::m_sync_precise_time)
        .StaticField("m_sync_precise_timestamp", &BinDatabase::m_sync_precise_timestamp)
        .StaticField("m_sync_precise_time_cost", &BinDatabase::m_sync_precise_time_cost)
        .StaticEvent("onDataTableUpdate", &BinDatabase::onDataTableUpdate)
        .ForScripts();
}

void DescribeFiles() {
    engine::DescribeAll<ZRFileUtil, BinTableItem, BinDatabase>();
}

}  // namespace game

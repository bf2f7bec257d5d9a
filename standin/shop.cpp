#include "standin/shop.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "standin/game_server.h"

namespace standin {

using nlohmann::json;

bool Shop::IsPaid(const Grant& wanted) const {
    std::ifstream file(m_books);
    const json books = json::parse(file, nullptr, false);
    const auto entry = books.is_object() ? books.find(wanted.token) : books.end();
    return books.is_object() && entry != books.end() && entry->value("product", "") == wanted.item;
}

Answer Shop::Recharge(const GameRequest& request) {
    const json purchase = json::parse(request.Param("purchase_info"), nullptr, false);
    const json info = json::parse(request.Param("recharge_info"), nullptr, false);
    if (!purchase.is_object() || !info.is_object()) return {kNotPaid, "no purchase"};
    const auto text = [](const json& value) {
        return value.is_string() ? value.get<std::string>() : value.dump();
    };
    const Grant wanted{text(purchase.value("purchase_token", json())),
                       text(purchase.value("item_id", json())), text(info.value("pid", json())),
                       text(info.value("need_operate_gem_recharge_uid", json()))};

    const std::lock_guard lock(m_mutex);
    if (m_grants.Count([&](const Grant& grant) { return grant.token == wanted.token; }) > 0)
        return {kAlreadyGranted, "granted before"};
    if (!IsPaid(wanted)) return {kNotPaid, "the store knows of no such payment"};
    m_grants.Add(wanted);
    json goods = json::object();
    for (const Grant& grant : m_grants.All())
        goods[grant.item] = goods.value(grant.item, 0) + 1;
    Answer answer;
    answer.tables = {{"bought_goods", goods.dump()}};
    return answer;
}

}  // namespace standin

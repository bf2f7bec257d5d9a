/*
 * Grants a paid item once for each payment token and keeps the grants in a file next to the
 * store's books. Recharge looks for an earlier grant, then for the payment in the books, then
 * writes the grant down, and only then answers with the goods. The constructor reads the file
 * back, so a payment stays used up after a restart.
 */
#include "standin/shop.h"

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "platform/system/guard.h"
#include "platform/system/whole_file.h"
#include "standin/client_json.h"
#include "standin/game_server.h"

namespace standin {

using nlohmann::json;

namespace {

// The order of the values in a saved grant. The constructor and Remember both go by it, so a
// change here misreads existing files.
constexpr std::string Grant::*kParts[] = {&Grant::token, &Grant::item, &Grant::offer, &Grant::player};

}  // namespace

Shop::Shop(std::string books) : m_books(std::move(books)) {
    if (m_books.empty()) return;
    // "books.json" leads to "books.granted.json".
    m_granted = std::filesystem::path(m_books).replace_extension("granted.json").string();
    std::ifstream file(m_granted);
    if (!file) return;
    // A damaged file throws, so the shop does not start having forgotten its grants.
    for (const json& entry : json::parse(file)) {
        Grant grant;
        for (size_t i = 0; i < std::size(kParts); ++i)
            grant.*kParts[i] = entry.at(i);
        m_grants.Add(std::move(grant));
    }
}

// False when it can't be written down: then it must not be granted.
bool Shop::Remember(const Grant& granted) {
    std::vector<Grant> grants = m_grants.All();
    grants.push_back(granted);
    json entries = json::array();
    for (const Grant& grant : grants) {
        json& entry = entries.emplace_back(json::array());
        for (const auto part : kParts)
            entry.push_back(grant.*part);
    }
    // The whole file is replaced, and the journal learns of the grant only once that has worked.
    if (!engine::Guarded("shop", [&] {
            engine::ReplaceWholeFile(m_granted, entries.dump(2), engine::Survives::PowerCut);
        }))
        return false;
    m_grants.Add(granted);
    return true;
}

Answer Shop::Goods() const {
    json goods = json::object();
    for (const Grant& grant : m_grants.All())
        goods[grant.item] = goods.value(grant.item, 0) + 1;
    Answer answer;
    answer.tables = {{"bought_goods", goods.dump()}};
    return answer;
}

bool Shop::IsPaid(const Grant& wanted) const {
    std::ifstream file(m_books);
    // Read anew for each purchase. Missing or unreadable books give a value that is not an object,
    // which counts as not paid.
    const json books = json::parse(file, nullptr, false);
    const auto entry = books.is_object() ? books.find(wanted.token) : books.end();
    return books.is_object() && entry != books.end() && entry->value("product", "") == wanted.item;
}

Answer Shop::Recharge(const GameRequest& request) {
    const json purchase = ClientJson(request.Param("purchase_info"));
    const json info = ClientJson(request.Param("recharge_info"));
    if (!purchase.is_object() || !info.is_object()) return {kNotPaid, "no purchase"};
    const auto text = [](const json& value) {
        // Lets an id come as a number or a string: 42 and "42" both become 42. A missing one
        // becomes the text null.
        return value.is_string() ? value.get<std::string>() : value.dump();
    };
    const Grant wanted{text(purchase.value("purchase_token", json())),
                       text(purchase.value("item_id", json())), text(info.value("pid", json())),
                       text(info.value("need_operate_gem_recharge_uid", json()))};

    // Held from the check to the grant, or two requests with one token could both pass.
    const std::lock_guard lock(m_mutex);
    if (m_grants.Count([&](const Grant& grant) { return grant.token == wanted.token; }) > 0)
        return {kAlreadyGranted, "granted before"};
    if (!IsPaid(wanted)) return {kNotPaid, "the store knows of no such payment"};
    if (!Remember(wanted)) return {kNotNow, "the grant can't be written down"};
    return Goods();
}

}  // namespace standin

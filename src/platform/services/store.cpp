/*
 * Sells products against a local book file and reports the outcomes through the store's events.
 * Each operation first reads its configured failure, then checks or changes the books, and sends
 * its answer through one helper that can delay, repeat or drop it. The books are loaded from disk
 * for each use and written back at each change, so purchases outlast the run. A product must have
 * been asked about in an inventory query before it can be bought, and consumed before it can be
 * bought again.
 */
#include "platform/services/store.h"

#include <filesystem>
#include <set>

#include "platform/json/json_text.h"
#include "platform/services/service_journal.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/dispatcher.h"
#include "platform/system/guard.h"
#include "platform/system/whole_file.h"

namespace engine {
namespace {

constexpr int kCancelled = 1, kUnavailable = 4, kFailed = 6;
constexpr const char* kNoBooks = "The books can't be written";

// All purchases ever made on this device: {TOKEN: {"product", "order", "consumed"}}.
class Books {
  public:
    // Without a file the books start empty.
    explicit Books(std::string path) : m_path(std::move(path)) {
        if (std::filesystem::exists(m_path)) m_entries = ReadJson(ReadWholeFile(m_path));
    }
    StorePurchase Purchase(const std::string& token) const {
        const Json& entry = m_entries.Get(token);
        return {entry.Get("product").AsString(), token, entry.Get("order").AsString(), "game.client"};
    }
    std::vector<StorePurchase> Unconsumed() const {
        std::vector<StorePurchase> list;
        for (const auto& [token, entry] : m_entries.AsTable())
            if (!entry.Get("consumed").AsBool()) list.push_back(Purchase(std::string(token)));
        return list;
    }
    StorePurchase Sell(const std::string& product_id) {
        // Entries are never removed, only marked, so the count gives a new number each time: with
        // two purchases on record, consumed or not, the next is "order-3".
        const std::string order = "order-" + std::to_string(m_entries.Count() + 1);
        // Others in the same second, or on another device, must not get the same.
        const std::string token = "token-" + std::to_string(Time::UnixMilliseconds()) + "-" + order + "-" +
                                  Device::Facts()->unique_id;
        m_entries.Set(token,
                      Json::NewTable({{"product", product_id}, {"order", order}, {"consumed", false}}));
        Write();
        return Purchase(token);
    }
    void Consume(const std::string& token) {
        Json entry = m_entries.Get(token);
        entry.Set("consumed", Json::NewBool(true));
        Write();
    }

  private:
    void Write() const {
        std::filesystem::create_directories(std::filesystem::path(m_path).parent_path());
        ReplaceWholeFile(m_path, WriteJson(m_entries, true), Survives::PowerCut);
    }

    std::string m_path;
    Json m_entries = Json::NewTable();
};

class LocalStore : public Store {
  public:
    void Start(const std::string& public_key) override {
        // An empty key fails the start whatever the settings say.
        const std::string failure = public_key.empty() ? "no public key" : Failure("start");
        Answer("start", [this, failure] {
            if (failure.empty())
                onSupported();
            else
                onNotSupported(failure);
        });
    }

    void QueryInventory(const std::vector<std::string>& product_ids) override {
        const std::string failure = Failure("inventory");
        if (!failure.empty()) return Answer("inventory", [this, failure] { onInventoryFailed(failure); });
        const Value prices = m_journal.Setting("prices");
        std::vector<StoreProduct> products;
        // Ids add up over the queries, so a product from an earlier one stays for sale. A query
        // set to fail returns above and adds nothing.
        m_for_sale.insert(product_ids.begin(), product_ids.end());
        for (const std::string& id : product_ids)
            products.push_back({id, prices.Or(Table())[id].Or(std::string("US$0.99")), "USD"});
        // The prices are fixed now, but the books are read when the answer is delivered, so a
        // purchase made in the meantime is in the list.
        Answer("inventory", [this, products] { onInventory(TheBooks().Unconsumed(), products); });
    }

    void Buy(const std::string& product_id) override {
        std::string failure = Failure("buy");
        // The configured text chooses the code: "user cancelled" contains "cancel" and gives
        // kCancelled, "network down" gives kFailed. Without a configured failure it is kFailed,
        // which then also serves for books that can't be written.
        int code = failure.find("cancel") == std::string::npos ? kFailed : kCancelled;
        if (failure.empty() && !m_for_sale.contains(product_id)) {
            failure = "Item unavailable";
            code = kUnavailable;
        }
        Books books = TheBooks();
        // Runs after the other checks and overrides them: an owned product is reported as already
        // owned even if it isn't for sale or a failure is configured.
        for (const StorePurchase& owned : books.Unconsumed()) {
            if (owned.product_id != product_id) continue;
            failure = "Item already owned";
            code = kAlreadyOwned;
        }
        StorePurchase purchase;
        // The sale is tried only when nothing has failed so far, so a refused purchase never
        // enters the books.
        if (failure.empty() && !Guarded("store", [&] { purchase = books.Sell(product_id); }))
            failure = kNoBooks;
        if (!failure.empty())
            return Answer("buy", [this, failure, code] { onPurchaseFailed(failure, code); });
        // Paid already: a client that ends before the answer finds it in the next inventory.
        Answer("buy", [this, purchase] { onPurchased(purchase); });
    }

    void Consume(const std::string& product_id, const std::string& token) override {
        std::string failure = Failure("consume");
        Books books = TheBooks();
        const std::vector<StorePurchase> owned = books.Unconsumed();
        // Product and token must both match an unconsumed purchase; consuming the same token twice
        // therefore fails as not owned.
        const auto purchase = std::find_if(owned.begin(), owned.end(), [&](const StorePurchase& one) {
            return one.product_id == product_id && one.token == token;
        });
        if (purchase == owned.end()) failure = "Item not owned";
        if (failure.empty() && !Guarded("store", [&] { books.Consume(token); })) failure = kNoBooks;
        if (!failure.empty()) return Answer("consume", [this, failure] { onConsumeFailed(failure); });
        // Copies the purchase, because the iterator points into a local list that is gone when the
        // answer runs.
        Answer("consume", [this, consumed = *purchase] { onConsumed(consumed); });
    }

  private:
    // The settings of one operation, such as {"buy": {"fail": "network down", "delay": 2}}; an
    // empty table when there are none.
    Table Manner(const char* operation) const { return m_journal.Setting(operation).Or(Table()); }
    std::string Failure(const char* operation) const { return Manner(operation)["fail"].Or(std::string()); }

    Books TheBooks() const {
        return Books(m_journal.Setting("books").Or(Device::Facts()->persistent_folder + "/store_books.json"));
    }

    // Sends the answer as the settings ask. "answers" is how often: 2 repeats it, 0 suppresses it,
    // and the default is once. "delay" is the wait in seconds. "inside" calls it before the
    // store's method returns and ignores the delay.
    void Answer(const char* operation, std::function<void()> answer) const {
        const Table manner = Manner(operation);
        const double due = Time::RealSinceStart() + manner["delay"].Or(0.0);
        for (int left = manner["answers"].Or(1); left > 0; --left) {
            if (manner["inside"].Or(false))
                answer();
            else
                AnswerAt(due, answer);
        }
    }
    // Posts itself again until the time has come, so waiting doesn't block the thread. Even with
    // no delay the answer comes only after the caller has returned to the dispatcher.
    static void AnswerAt(double due, std::function<void()> answer) {
        Dispatcher::Post([due, answer = std::move(answer)] {
            if (Time::RealSinceStart() < due) return AnswerAt(due, answer);
            answer();
        });
    }

    ServiceJournal m_journal{"store"};
    std::set<std::string> m_for_sale;  // what the game has asked about
};

}  // namespace

Store& Store::Get() {
    static LocalStore store;
    return store;
}

}  // namespace engine

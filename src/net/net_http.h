#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "net/net_req.h"
#include "platform/engine/component.h"

namespace engine {
class WebRequest;
}

namespace game {

// One exchange over HTTP.
struct HttpPackage {
    explicit HttpPackage(const NetReq& request);

    int32_t m_seq;
    std::string m_command;
    std::string m_url;  // holds all that the request says: not for logs
    double m_time_out;  // seconds
    int32_t m_ret_code = 0;
    std::string m_error;
    bool m_is_time_out = false;
    double m_time_cost = 0;
    std::vector<NetReq::TableDataNode> m_data_list;
    std::shared_ptr<engine::WebRequest> m_exchange;  // once it has begun
};

// Starts at most one waiting exchange a frame, and keeps asking for the client's public address.
class NetHttpHelper : public engine::Component {
  public:
    void Started() override;
    void Update() override;

  private:
    engine::Step SendRequest(std::shared_ptr<HttpPackage> package);
    engine::Step SendUrlReq();
};

class NetHttp {
  public:
    using PackagePtr = std::shared_ptr<HttpPackage>;
    using ReceiveCallback = std::function<void(int32_t seq, HttpPackage& package)>;

    // What one record may decipher to, with a zero byte behind it.
    static constexpr int32_t RESPONSE_LENGTH = 102400;

    enum class DATA_ERROR : int32_t {
        PARAM_NULL = -1,
        PARSE_NULL = -2,
        HEADER_NULL = -3,
        NO_RET_CODE = -4,
        NO_RET_TIME = -5,
        NO_DATD = -6
    };

    static void Init();
    static void SetPackageReceiveCallback(ReceiveCallback callback);
    static void AddPackage(PackagePtr package);
    static void ClearPackage();

    // The reply's return code, or a DATA_ERROR.
    static int32_t ParseData(std::string_view reply, HttpPackage& package);

  private:
    friend class NetHttpHelper;
    static PackagePtr NextPackage();
    static void Finish(HttpPackage& package);
};

}  // namespace game

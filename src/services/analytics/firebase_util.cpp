/*
 * Starts the analytics service and, once that reports itself available, the push service, whose
 * token is kept for whoever asks. The shared state is one process-wide object: whether a start was
 * made, how it ended, the token, and at most one waiting receiver. Events go out only while the
 * service is available; otherwise a log entry takes their place.
 */
#include "services/analytics/firebase_util.h"

#include <utility>

#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "net/log_util.h"
#include "platform/services/event_service.h"
#include "platform/services/push_service.h"
#include "platform/system/log.h"

namespace game {

using engine::EventService;
using engine::Log;
using engine::Table;

namespace {

struct Firebase {
    bool started = false;
    bool available = false;
    std::string token;
    std::function<void(std::string)> receiver;
};

// Created on first use and never deleted, so a callback that comes late during shutdown still
// finds it.
Firebase& TheFirebase() {
    static auto* s_firebase = new Firebase;
    return *s_firebase;
}

void NotAvailable() {
    Log::Error("FirebaseUtil LogEvent:not Available: ");
    LogUtil::OperateLog("[Firebase]:LogEvent not Available");
}

}  // namespace

void FirebaseUtil::Init() {
    if (TheFirebase().started) return;
    // Set before the start and not in its callback, so a second Init does nothing while the first
    // is pending. A start that ended as unavailable isn't repeated either.
    TheFirebase().started = true;
    EventService::Analytics().Start(Const::Setting(setting::kAnalyticsKey), {}, [](bool available) {
        Firebase& firebase = TheFirebase();
        firebase.available = available;
        if (!available)
            return Log::Info(
                "FirebaseUtil messaging:Could not resolve all Firebase dependencies: unavailable");
        Log::Info("FirebaseUtil FirebaseId: " + GetFirebaseId());
        engine::PushService::Get().Start([](const std::string& token) {
            TheFirebase().token = token;
            // The slot is emptied before the call, so a receiver runs once even when another token
            // follows.
            if (auto receiver = std::exchange(TheFirebase().receiver, nullptr)) receiver(token);
            // Not the token itself: with it anybody could send pushes.
            Log::Info("FirebaseUtil messaging:OnTokenReceived");
        });
    });
}

bool FirebaseUtil::IsAvailable() {
    return TheFirebase().available;
}

std::string FirebaseUtil::GetFirebaseId() {
    return EventService::Analytics().DeviceId();
}

void FirebaseUtil::GetTokenId(std::function<void(std::string)> receiver) {
    Firebase& firebase = TheFirebase();
    // An empty token means that none has come yet. The new receiver replaces one that is still
    // waiting.
    if (firebase.token.empty())
        firebase.receiver = std::move(receiver);
    else if (receiver)
        receiver(firebase.token);
}

void FirebaseUtil::LogLogin() {
    LogEvent("login");
}

void FirebaseUtil::LogEvent(const std::string& event_name) {
    if (!IsAvailable()) return NotAvailable();
    EventService::Analytics().Track(event_name);
}

void FirebaseUtil::LogEvent(const std::string& event_name, const Table& parameters) {
    if (!IsAvailable()) return NotAvailable();
    // Only texts and numbers are copied. Two parameters of other kinds still send the event, but
    // with no fields.
    Table fields;
    for (const auto& [key, value] : parameters)
        if (value.IsText() || value.IsNumeric()) fields.Set(key, value);
    // An event whose only parameter is of another kind is not logged.
    if (parameters.Size() == 1 && fields.Empty()) return;
    EventService::Analytics().Track(event_name, fields);
}

}  // namespace game

#pragma once
#include "engine/device/device.h"
#include "engine/kernel/loop.h"

namespace test {

/// A device that only notes what it was asked for, and answers what the test sets. It is in place during its own life.
struct RecordingDevice {
    RecordingDevice() { engine::Device::Use(std::make_unique<Port>(*this)); }
    ~RecordingDevice() { engine::Device::Use(nullptr); }

    std::string id = "test-device", advertising_id = "test-advertising-id", model = "Test phone",
                time_zone = "Asia/Tehran", clipboard;
    int utcOffsetMinutes = 210;
    engine::Device::Reach reach = engine::Device::Reach::Wifi;
    std::vector<std::string> links, shared;
    struct Intent {
        std::string action, data, package;
    };
    std::vector<Intent> intents;
    bool opensLinks = true, opensIntents = false, shares = true;
    std::set<engine::Device::Permission> granted;
    bool grants = true;   // the player's answer to the next questions
    bool answers = true;  // false: the question stays open
    std::vector<engine::Device::Permission> asked;
    int vibrations = 0;
    bool awake = false;

private:
    struct Port : engine::Device {
        explicit Port(RecordingDevice& r) : r(r) {}
        std::string Id() override { return r.id; }
        std::string AdvertisingId() override { return r.advertising_id; }
        std::string Model() override { return r.model; }
        std::string TimeZone() override { return r.time_zone; }
        int UtcOffsetMinutes() override { return r.utcOffsetMinutes; }
        Reach Reachability() override { return r.reach; }
        void SetClipboard(const std::string& text) override { r.clipboard = text; }
        std::string Clipboard() override { return r.clipboard; }
        bool OpenLink(const std::string& address) override {
            if (!r.opensLinks || !MayOpen(address)) return false;
            r.links.push_back(address);
            return true;
        }
        bool OpenIntent(const std::string& action, const std::string& data, const std::string& package) override {
            r.intents.push_back({action, data, package});
            return r.opensIntents;
        }
        bool Share(const std::string& text, const std::string&) override {
            r.shared.push_back(text);
            return r.shares;
        }
        bool HasPermission(Permission permission) override { return r.granted.contains(permission); }
        void AskPermission(Permission permission, engine::Callback<void(bool)> answer) override {
            r.asked.push_back(permission);
            if (!r.answers) return;
            if (r.grants) r.granted.insert(permission);
            engine::Loop::Post([answer, granted = r.grants] { answer(granted); });
        }
        void Vibrate() override { ++r.vibrations; }
        void KeepAwake(bool on) override { r.awake = on; }
        RecordingDevice& r;
    };
};

}  // namespace test

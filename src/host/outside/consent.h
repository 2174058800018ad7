// Consent platform: asks players which services may use their data.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace host {

class Fields;

struct ServiceConsent {
    std::string DataProcessor;
    bool Status = false;
    void Describe(Fields& fields);
};

/// The local one remembers the answer on the device. `show` draws its layers.
class ConsentPlatform {
public:
    enum class Variant { Default, Ccpa, Tcf };
    enum class TrackingStatus { Authorized, Denied, NotDetermined, Restricted };
    enum class Start { Works, Fails, IsSilent };
    using Consents = std::vector<ServiceConsent>;
    using Closed = std::function<void(const Consents&)>;

    struct Ready {
        bool mustCollect = true;
        Consents consents;
    };
    struct Layer {
        bool isFirst = true; ///< the first one is short; the second one has a switch for each service
        Consents consents;
        Closed close; ///< with the player's choice
    };

    /// One of them is called in a later frame.
    void Initialise(std::function<void(const Ready&)> ready, std::function<void(const std::string&)> failed);
    bool isInitialised() const { return isInitialised_; }
    void ShowFirstLayer(Closed closed) { ShowLayer(true, std::move(closed)); }
    void ShowSecondLayer(Closed closed) { ShowLayer(false, std::move(closed)); }
    /// The question that one kind of device asks about tracking between apps.
    void AskForTracking(std::function<void(TrackingStatus)> answered);

    std::string countryCode() const { return "DE"; }
    Variant variant() const { return Variant::Tcf; }
    std::string tcString() const; ///< the choice in one text

    /// Draws a layer. Without it every layer is refused.
    std::function<void(Layer)> show;

    // For tests
    Start start = Start::Works;
    TrackingStatus tracking = TrackingStatus::Authorized;

private:
    void ShowLayer(bool isFirst, Closed closed);
    Ready stored() const;

    bool isInitialised_ = false;
};

} // namespace host

/*
 * Sends log text, errors and custom keys to the host's log and to the crash reporter. Logger asks
 * the App context which way to go: once isCloudProviderInit is set it calls the reporter directly,
 * before that it appends to the logging queue, which LoggingDequeueSystem empties when
 * CloudProviderInit is added. Module loggers take another path, through LoggingService, which
 * doesn't use the queue. LoggingInitializeSystem has to make the queue before anything can wait in
 * it, and the service has to be set before a module logger is requested.
 */
#include "app/logging.h"

#include "app/strings.h"
#include "ecs/bases.h"
#include "host/engine.h"
#include "host/errors.h"
#include "host/log.h"
#include "host/outside/outside.h"

namespace {

// Rethrows the error to learn its type, so it must not be null. Inner errors go to the host's
// FullText, not back into this function.
std::string FullText(const std::exception_ptr& error)
try {
    std::rethrow_exception(error);
} catch (const host::AggregateError& several) {
    std::string text = "Exception:\n" + std::string(several.what()) + "\n\nInnerExceptions:\n";
    for (const std::exception_ptr& inner : several.inner) text += host::Log::FullText(inner) + "\n\n";
    return text;
} catch (...) {
    return host::Log::FullText(error) + "\n";
}

void ReportCrash(const std::exception_ptr& error) { host::outside().crashReporter.Report(host::Log::FullText(error)); }

} // namespace

void Logger::Log(const std::string& text)
{
    if (text.empty()) return;
    host::log().Info(text);
    // Without a Logger the text stays in the host's log. The same happens when there is a Logger
    // but neither provider nor queue.
    if (!exists()) return;
    AppContext& app = current().app_;
    if (app.isCloudProviderInit())
        host::outside().crashReporter.Log(text);
    else if (app.hasLoggingQueue())
        app.loggingQueueEntity()->EditLoggingQueue().Logs.push_back(text);
}

void Logger::LogError(const std::string& text)
{
    if (text.empty()) return;
    host::log().Error(text);
    // Report takes an exception, so the text is wrapped in one.
    if (exists()) current().Report(std::make_exception_ptr(std::runtime_error(text)));
}

void Logger::LogException(const std::exception_ptr& error)
{
    host::log().Exception(error);
    if (exists()) current().Report(error);
}

// Does nothing before the Logger exists. A key that has to wait is written to the host's log by
// LoggingDequeueSystem, not here.
void Logger::SetCustomKey(const std::string& key, const std::string& value)
{
    if (!exists()) return;
    AppContext& app = current().app_;
    if (app.isCloudProviderInit()) {
        host::outside().crashReporter.SetKey(key, value);
        host::log().Info(key + ": " + value);
    } else if (app.hasLoggingQueue()) {
        app.loggingQueueEntity()->EditLoggingQueue().CustomKeys.emplace_back(key, value);
    }
}

void Logger::Report(const std::exception_ptr& error)
{
    if (app_.isCloudProviderInit())
        ReportCrash(error);
    else if (app_.hasLoggingQueue())
        app_.loggingQueueEntity()->EditLoggingQueue().Exceptions.push_back(error);
}

void LoggingService::Log(const LogMessage& message)
{
    std::string body = message.Message;
    if (message.Exception) body += "\n" + FullText(message.Exception);
    const std::string line = "[" + message.ColoredModuleName + "]: " + body;

    switch (message.Level) {
    case LogLevel::Trace:
    case LogLevel::Debug:
    case LogLevel::Info:
        // Three levels share the host's Info, so the line names its own level.
        host::log().Info(
            host::Format("[{0}] [{1}]: {2}", message.ColoredModuleName, host::EnumName(message.Level), body));
        break;
    case LogLevel::Warning:
        host::log().Warning(line);
        break;
    case LogLevel::Error:
        host::log().Error(line);
        // Without an exception the error stays in the host's log. With one, the bare message goes
        // to the reporter first and the exception follows as the report.
        if (!message.Exception) break;
        host::outside().crashReporter.Log(message.Message);
        ReportCrash(message.Exception);
        break;
    default:
        throw host::ArgumentOutOfRangeError("Level");
    }
}

// Colours the name once, so that Write can reuse it.
ModuleLogger::ModuleLogger(std::shared_ptr<LoggingService> service, const char* name,
                           const LoggingConfig::Module& settings)
    : service_(std::move(service)),
      name_(name),
      coloredName_(Colorize(name, settings.color)),
      minimum_(settings.minimum)
{}

// Doesn't check the level: the private Log in the header has already dropped what lies below
// minimum_.
void ModuleLogger::Write(LogLevel level, const std::exception_ptr& error, std::string text) const
{
    service_->Log({std::move(text), level, name_, coloredName_, error});
}

namespace {

// The member pointer picks one module's settings out of the shared config. The service must be set
// by then, since its config is read here.
ModuleLogger LoggerOf(const ServiceContext& service, const char* name, LoggingConfig::Module LoggingConfig::*module)
{
    const std::shared_ptr<LoggingService>& sink = service.loggingService();
    return {sink, name, sink->config().*module};
}

} // namespace

ModuleLogger GetAdsLogger(const ServiceContext& service) { return LoggerOf(service, "Ads", &LoggingConfig::Ads); }
ModuleLogger GetCurrencyExchangeLogger(const ServiceContext& service)
{
    return LoggerOf(service, "CurrencyExchange", &LoggingConfig::CurrencyExchange);
}
ModuleLogger GetRemoteConfigLogger(const ServiceContext& service)
{
    return LoggerOf(service, "RemoteConfig", &LoggingConfig::RemoteConfig);
}
ModuleLogger GetLeaderboardsLogger(const ServiceContext& service)
{
    return LoggerOf(service, "Leaderboards", &LoggingConfig::Leaderboards);
}
ModuleLogger GetServerTimeLogger(const ServiceContext& service)
{
    return LoggerOf(service, "ServerTime", &LoggingConfig::ServerTime);
}
ModuleLogger GetTrackingLogger(const ServiceContext& service)
{
    return LoggerOf(service, "Tracking", &LoggingConfig::Tracking);
}
ModuleLogger GetCloudSaveLogger(const ServiceContext& service)
{
    return LoggerOf(service, "CloudSave", &LoggingConfig::CloudSave);
}
ModuleLogger GetGeneralConfigLogger(const ServiceContext& service)
{
    return LoggerOf(service, "General", &LoggingConfig::General);
}

void LoggingInitializeSystem::Initialize() { app.SetLoggingQueue({}, {}, {}); }

namespace {

struct LoggingServiceInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const LoggingConfigs& configs = *game.loggingConfigs();
        // The service keeps only a reference to the chosen config, so that config has to outlive
        // it.
        contexts.service.SetLoggingService(std::make_shared<LoggingService>(
            host::engine().options().debugBuild ? *configs.DebugLoggingConfig : *configs.ReleaseLoggingConfig));
    }
};

} // namespace

LoggingFeature::LoggingFeature(Contexts& contexts) { Add<LoggingServiceInitializeSystem>(contexts); }

LoggingDequeueSystem::LoggingDequeueSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::CloudProviderInit())) {}

void LoggingDequeueSystem::Execute(AppEntities)
{
    // Takes the content and leaves the queue empty, so nothing is sent twice.
    const LoggingQueueComponent waiting = std::exchange(app.loggingQueueEntity()->EditLoggingQueue(), {});
    for (const std::string& text : waiting.Logs) {
        host::log().Info("Dequeuing log text:\n" + text);
        host::outside().crashReporter.Log(text);
    }
    for (const auto& [key, value] : waiting.CustomKeys) {
        host::log().Info("Dequeuing log text:\n" + key + " " + value);
        host::outside().crashReporter.SetKey(key, value);
    }
    // Exceptions come last, so that the waiting keys are set before the reports they go with.
    for (const std::exception_ptr& error : waiting.Exceptions) {
        host::log().Info("Dequeuing log text:\n" + FullText(error));
        ReportCrash(error);
    }
}

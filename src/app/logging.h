// Logging: what developers read, on this machine and from everywhere in the crash reports. What only this machine needs
// goes to host::log().
#pragma once

#include "app/logging_config.h"
#include "ecs/bases.h"
#include "host/language/format.h"
#include "host/scene/task.h"
#include "host/service.h"

/// Logs what belongs into a crash report. Until the crash reporter works, the lines wait in the App context.
class Logger : public host::Service<Logger> {
public:
    explicit Logger(AppContext& app) : app_(app) {}

    static void Log(const std::string& text);
    static void LogError(const std::string& text);
    static void LogException(const std::exception_ptr& error);
    /// Goes with every later report.
    static void SetCustomKey(const std::string& key, const std::string& value);

private:
    void Report(const std::exception_ptr& error);
    AppContext& app_;
};

struct LogMessage {
    std::string Message;
    LogLevel Level = LogLevel::Info;
    std::string ModuleName;
    std::string ColoredModuleName;
    std::exception_ptr Exception = {};
};

/// Where all modules write.
class LoggingService {
public:
    explicit LoggingService(const LoggingConfig& config) : config_(config) {}
    const LoggingConfig& config() const { return config_; }
    void Log(const LogMessage& message);

private:
    const LoggingConfig& config_;
};

/// The log of a module that talks to services outside: GetAdsLogger(contexts.service).Info("{0} is ready", id). Lines
/// that are less important than its configuration asks for are never even formatted.
class ModuleLogger {
public:
    ModuleLogger(std::shared_ptr<LoggingService> service, const char* name, const LoggingConfig::Module& settings);

    template <class... Values>
    void Trace(std::string_view text, const Values&... values) const
    {
        Log(LogLevel::Trace, {}, text, values...);
    }
    template <class... Values>
    void Debug(std::string_view text, const Values&... values) const
    {
        Log(LogLevel::Debug, {}, text, values...);
    }
    template <class... Values>
    void Info(std::string_view text, const Values&... values) const
    {
        Log(LogLevel::Info, {}, text, values...);
    }
    template <class... Values>
    void Warning(std::string_view text, const Values&... values) const
    {
        Log(LogLevel::Warning, {}, text, values...);
    }
    template <class... Values>
    void Warning(const std::exception_ptr& error, std::string_view text, const Values&... values) const
    {
        Log(LogLevel::Warning, error, text, values...);
    }
    template <class... Values>
    void Error(std::string_view text, const Values&... values) const
    {
        Log(LogLevel::Error, {}, text, values...);
    }
    /// The exception goes to the crash reporter too.
    template <class... Values>
    void Error(const std::exception_ptr& error, std::string_view text, const Values&... values) const
    {
        Log(LogLevel::Error, error, text, values...);
    }

    template <class T, class... Values>
    void WarnIfFaulted(const host::Task<T>& task, std::string_view text, const Values&... values) const
    {
        if (task.isFailed()) Warning(task.error(), text, values...);
    }
    template <class T, class... Values>
    void ErrorIfFaulted(const host::Task<T>& task, std::string_view text, const Values&... values) const
    {
        if (task.isFailed()) Error(task.error(), text, values...);
    }

private:
    template <class... Values>
    void Log(LogLevel level, const std::exception_ptr& error, std::string_view text, const Values&... values) const
    {
        if (level < minimum_) return;
        if constexpr (sizeof...(Values) == 0)
            Write(level, error, std::string(text));
        else
            Write(level, error, host::Format(text, values...));
    }
    void Write(LogLevel level, const std::exception_ptr& error, std::string text) const;

    std::shared_ptr<LoggingService> service_;
    std::string name_;
    std::string coloredName_;
    LogLevel minimum_;
};

ModuleLogger GetAdsLogger(const ServiceContext& service);
ModuleLogger GetCurrencyExchangeLogger(const ServiceContext& service);
ModuleLogger GetRemoteConfigLogger(const ServiceContext& service);
ModuleLogger GetLeaderboardsLogger(const ServiceContext& service);
ModuleLogger GetServerTimeLogger(const ServiceContext& service);
ModuleLogger GetTrackingLogger(const ServiceContext& service);
ModuleLogger GetCloudSaveLogger(const ServiceContext& service);
ModuleLogger GetGeneralConfigLogger(const ServiceContext& service);

/// Makes the queue for the crash reporter.
struct LoggingInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};

/// Makes the loggers of the modules.
class LoggingFeature final : public ecs::Feature {
public:
    explicit LoggingFeature(Contexts& contexts);
};

/// Gives the lines that have waited to the crash reporter.
struct LoggingDequeueSystem final : AppReaction {
    explicit LoggingDequeueSystem(Contexts& all);
    void Execute(AppEntities) override;
};

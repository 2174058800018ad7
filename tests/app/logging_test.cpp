/*
 * Follows log calls from the static logger and from module loggers to the recorded output. Until
 * the cloud provider is ready, reports are both logged and kept; the first run after that hands
 * them over, and later calls pass straight through.
 */
#include "app/logging.h"

#include "host/errors.h"
#include "support/app_test.h"

namespace {

class LoggingTest : public AppTest {
protected:
    LoggingTest()
    {
        systems.Add<LoggingInitializeSystem>(contexts);
        systems.Add<LoggingDequeueSystem>(contexts);
        systems.Initialize();
    }
};

TEST_F(LoggingTest, KeepsReportsUntilTheCrashReporterWorks)
{
    ExpectError("A");
    Logger::LogError("A");
    Logger::Log("B");
    Logger::SetCustomKey("key", "C");
    Logger::Log("D");
    Logger::Log("");
    // The empty text is skipped, and the custom key leaves no line of its own yet.
    EXPECT_EQ(Logged(""), (std::vector<std::string>{"A", "B", "D"}));

    contexts.app.isCloudProviderInit(true);
    Run(0);
    const std::vector<std::string> handedOver = Logged("Dequeuing log text:\n");
    // The hand-over goes by kind rather than by time: texts first, then keys, then errors, so "A"
    // comes last although it was reported first.
    ASSERT_EQ(handedOver.size(), 4u);
    EXPECT_EQ(handedOver[0], "Dequeuing log text:\nB");
    EXPECT_EQ(handedOver[1], "Dequeuing log text:\nD");
    EXPECT_EQ(handedOver[2], "Dequeuing log text:\nkey C");
    EXPECT_NE(handedOver[3].find("A"), std::string::npos);

    Logger::SetCustomKey("key", "E");
    EXPECT_EQ(Logged("key"), std::vector<std::string>{"key: E"});
}

TEST_F(LoggingTest, ModulesLogOnlyFromTheirLevelUp)
{
    ExpectError("Sorry");
    LoggingConfig config;
    config.Ads = {LogLevel::Warning, {1, 0, 0}};
    config.Tracking = {LogLevel::Trace, {1, 1, 1}};
    contexts.service.SetLoggingService(std::make_shared<LoggingService>(config));
    const ModuleLogger ads = GetAdsLogger(contexts.service);

    ads.Info("unheard");
    ads.Warning("{0} of {1}", 2, 3);
    // Without arguments the text isn't treated as a format, so braces in it survive.
    ads.Warning("{raw}");
    ads.Error(std::make_exception_ptr(host::DataError("broken")), "Sorry");
    // Only this line carries its level in the output; the warnings and the error above show just
    // the module.
    GetTrackingLogger(contexts.service).Trace("quiet");

    const std::vector<std::string> lines = Logged("");
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_EQ(lines[0], "[<color=#FF0000>Ads</color>]: 2 of 3");
    EXPECT_EQ(lines[1], "[<color=#FF0000>Ads</color>]: {raw}");
    EXPECT_TRUE(lines[2].starts_with("[<color=#FF0000>Ads</color>]: Sorry\n")) << lines[2];
    EXPECT_NE(lines[2].find("broken"), std::string::npos);
    EXPECT_EQ(lines[3], "[<color=#FFFFFF>Tracking</color>] [Trace]: quiet");
}

} // namespace

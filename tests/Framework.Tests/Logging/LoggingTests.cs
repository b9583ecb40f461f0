/*
 * Checks the tagged logger, which puts the name of its type before each message and obeys one
 * static switch. WriteAll sends one line of each kind, so a logger can be tried with the switch
 * off and on.
 */
using Tavorin.Nimbrel.Logging;

namespace Tavorin.Nimbrel.Tests.Logging;

public sealed class LoggingTests : LoopTest
{
    [Fact]
    public void Loggers_write_behind_their_tag_while_the_switch_is_on()
    {
        var logger = IZorvikLogger.Create<LoggingTests>();
        // The switch is shared by the whole process, so it is put back even when an assertion
        // fails.
        var before = TaggedEngineLogger.Enabled;
        try
        {
            TaggedEngineLogger.Enabled = false;
            WriteAll(logger);
            Assert.Empty(Logged);

            TaggedEngineLogger.Enabled = true;
            WriteAll(new EmptyLogger());
            Assert.Empty(Logged);

            WriteAll(logger);
            logger.Info("placed", new SceneObject("card"));
            // An exception is logged without the tag. A scene object is named behind the message,
            // while the plain string passed with the warning is left out.
            Assert.Equal(
                [
                    "[LoggingTests] dealt", "[LoggingTests] late", "[LoggingTests] ",
                    "System.InvalidOperationException: lost", "[LoggingTests] placed (\"card\")",
                ],
                Logged);
        }
        finally
        {
            TaggedEngineLogger.Enabled = before;
        }
    }

    private static void WriteAll(IZorvikLogger logger)
    {
        logger.Info("dealt");
        logger.Warning("late", "no part of the scene");
        logger.Error("");
        logger.Exception(new InvalidOperationException("lost"));
    }
}

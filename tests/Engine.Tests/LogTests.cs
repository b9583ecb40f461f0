/*
 * Checks what the static Log writes to its file, the console and its listeners when messages are
 * hostile, too many or impossible to write. Each test gets its own instance from xUnit, and with
 * it a new temporary folder. The field initialisers note the log's output and the console's
 * writers before a test replaces them, and Dispose puts them back. Tests call Log.WriteTo first
 * and read the result with ReadLog while the log is still open.
 */
using System.Net;
using System.Text;

namespace Tavorin.Nimbrel.Engine.Tests;

/// <summary>All tests write to the same log, so these run alone.</summary>
[CollectionDefinition(nameof(LogTests), DisableParallelization = true)]
[Collection(nameof(LogTests))]
public sealed class LogTests : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("log-").FullName;
    private readonly Action<LogEntry>? output = Log.Output;
    private readonly (TextWriter Out, TextWriter Error) console = (Console.Out, Console.Error);

    private string LogFile => Path.Combine(folder, "log.txt");

    [Fact]
    public void A_line_that_cannot_be_written_causes_no_error()
    {
        var closed = new StringWriter();
        closed.Close();
        Console.SetOut(closed);
        Console.SetError(closed);
        // With the console closed and this listener throwing, each way out fails except the last
        // file.
        using var failing = Log.Listen(_ => throw new IOException("The listener has left"));

        // Under Linux, /dev/full can be opened but refuses each write, while a folder or an empty
        // path can't be opened at all. The usable file comes last, to show that the log recovers
        // from the failures before it.
        foreach (var path in new[] { OperatingSystem.IsLinux() ? "/dev/full" : folder, folder, "", LogFile })
        {
            Log.WriteTo(path);
            Log.Info("A card was played");
            Log.Exception(new IOException("No space left on device"));
        }

        Assert.Contains("A card was played", ReadLog());
    }

    [Fact]
    public void A_message_cannot_fake_another_entry_or_control_the_terminal()
    {
        // The fixed line end keeps a carriage return of the platform from being taken for a
        // control character below.
        var screen = new StringWriter { NewLine = "\n" };
        Console.SetOut(screen);
        Log.WriteTo(LogFile);
        Log.Info("Eve says: hi\r\n2026-01-01 Error: All is lost\u2028Error: All\u0085Error: All\u001b[2J\b\0");
        foreach (var text in new[] { ReadLog(), screen.ToString() })
        {
            // Further lines of an entry are indented by two spaces, so only a true entry starts at
            // the margin. There must be just one, although the message contains several kinds of
            // line break.
            Assert.Single(text.TrimEnd().Split('\n'), line => !line.StartsWith("  "));
            Assert.DoesNotContain(text, letter => char.IsControl(letter) && letter != '\n');
        }
    }

    [Fact]
    public void Errors_from_one_place_are_limited_and_hide_no_others()
    {
        Log.WriteTo(LogFile);
        Log.Output = null;
        // Unlimited, these warnings would come to six billion characters, so both their number and
        // their length have to be cut.
        var nonsense = "What has come makes no sense: " + new string('\b', 60_000);
        for (var i = 0; i < 100_000; i++)
            Log.Warning(nonsense);
        Log.Error("The disk is full");
        // Both exceptions are logged from the same line of code, so the limit must tell them apart
        // by more than the caller.
        foreach (var failure in Enumerable.Repeat<Exception>(new TimeoutException(), 100).Append(new IOException("The card is lost")))
            Log.Exception(failure);
        var written = ReadLog();
        // If a new minute begins meanwhile, there are twice as many lines.
        Assert.InRange(written.Count(letter => letter == '\n'), 2, 100);
        Assert.InRange(written.Length, 1, 2_000_000);
        Assert.Contains("The disk is full", written);
        Assert.Contains("The card is lost", written);
    }

    /// <summary>Perhaps a proxy answers in its place.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData(HttpStatusCode.BadGateway)]
    public void A_server_that_is_away_for_hours_takes_one_line_for_each_try(HttpStatusCode? status)
    {
        Log.WriteTo(LogFile);
        Log.Output = null;
        var cause = new IOException("The response ended early.");
        // The exception is really thrown, so that it carries a stack trace which the log could
        // print. The cast picks one overload of Assert.Throws, as a lambda that only throws fits
        // several.
        Log.Exception(Assert.Throws<HttpRequestException>((Action)(() => throw new HttpRequestException("An error occurred.", cause, status))));
        Assert.EndsWith("An error occurred. The response ended early.", Assert.Single(ReadLog().TrimEnd().Split('\n')));
    }

    [Fact]
    public void An_app_that_starts_anew_in_the_same_process_begins_a_new_log()
    {
        Log.WriteTo(LogFile);
        Log.Info("A card was played");
        // Opening the same path again must empty the file rather than append to it.
        Log.WriteTo(LogFile);
        Log.Info("Welcome");
        Assert.EndsWith("Info: Welcome\n", ReadLog());
        Assert.DoesNotContain("A card was played", ReadLog());
    }

    public void Dispose()
    {
        // A folder can't be written, so this only closes the log.
        Log.WriteTo(folder);
        Log.Output = output;
        Console.SetOut(console.Out);
        Console.SetError(console.Error);
    }

    /// <summary>
    /// Line ends are made alike, so the tests can split and compare with \n on each platform.
    /// </summary>
    private string ReadLog() => TemporaryFiles.ReadOpen(LogFile, Encoding.UTF8).Replace(Environment.NewLine, "\n");
}

namespace Tavorin.Nimbrel.Engine.Tests;

/// <summary>All tests write to the same log, so these run alone.</summary>
[CollectionDefinition(nameof(LogTests), DisableParallelization = true)]
[Collection(nameof(LogTests))]
public sealed class LogTests : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("log-").FullName;
    private readonly (TextWriter Out, TextWriter Error) console = (Console.Out, Console.Error);

    [Fact]
    public void What_cannot_be_written_down_troubles_nobody()
    {
        var closed = new StringWriter();
        closed.Close();
        Console.SetOut(closed);
        Console.SetError(closed);
        using var failing = Log.Listen(_ => throw new IOException("The listener has left"));

        foreach (var path in new[] { "/dev/full", folder, "", Path.Combine(folder, "log.txt") })
        {
            Log.WriteTo(path);
            Log.Info("A card was played");
            Log.Exception(new IOException("No space left on device"));
        }

        Assert.Contains("A card was played", File.ReadAllText(Path.Combine(folder, "log.txt")));
    }

    public void Dispose()
    {
        Console.SetOut(console.Out);
        Console.SetError(console.Error);
        Directory.Delete(folder, recursive: true);
    }
}

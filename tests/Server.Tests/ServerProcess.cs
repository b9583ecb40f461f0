using System.Diagnostics;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>A server as people start it, but for this machine only.</summary>
internal sealed class ServerProcess : IDisposable
{
    private readonly Process process;
    private readonly Web web = new();

    private ServerProcess(Process process, string address)
    {
        this.process = process;
        Address = address;
    }

    public string Address { get; }

    public static async Task<ServerProcess> Start(string data)
    {
        // A file that gets too long would end the process, unless it chooses not to hear of it.
        string[] line = [typeof(BackendHost).Assembly.Location, "--urls", "http://127.0.0.1:0", "--data", data, "--only", "backend"];
        var command = new ProcessStartInfo("sh", ["-c", "trap '' XFSZ; exec dotnet \"$@\"", "sh", .. line]);
        command.RedirectStandardOutput = true;
        var process = Process.Start(command)!;
        const string Listening = "Now listening on: ";
        var address = "";
        while (await process.StandardOutput.ReadLineAsync() is { } said)
        {
            if (said.Contains(Listening))
                address = said[(said.IndexOf(Listening) + Listening.Length)..];
            if (said.Contains("Application started"))
                return new ServerProcess(process, address);
        }
        throw new InvalidOperationException($"The server has ended with {process.ExitCode}.");
    }

    /// <summary>The app of somebody with this token, if any.</summary>
    public ApiClient App(string? token = null) =>
        new(new Configuration { BasePath = new ZorvikRemoteConfig(Address).BasePath, AccessToken = token }, web);

    /// <summary>From one moment to the next, in the middle of whatever it does.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    /// <summary>Lets none of its files grow beyond a size, as a full disk does.</summary>
    public void LimitFiles(long bytes)
    {
        using var limit = Process.Start("prlimit", ["--pid", $"{process.Id}", $"--fsize={bytes}:"]);
        limit.WaitForExit();
        Assert.Equal(0, limit.ExitCode);
    }

    public void Dispose()
    {
        Kill();
        process.Dispose();
        web.Dispose();
    }
}

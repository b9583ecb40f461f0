using System.Diagnostics;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Server;

namespace Tavorin.Zorvik.Crowd;

/// <summary>A server in a process of its own, which only this machine can reach.</summary>
internal sealed class ServerProcess : IDisposable
{
    public const string GamesPassword = "secret";

    private readonly Process process;
    private readonly Web web = new();

    private ServerProcess(Process process, string address)
    {
        this.process = process;
        Address = address;
    }

    public string Address { get; }

    /// <summary>The memory that it takes at the moment, in bytes.</summary>
    public long Memory
    {
        get
        {
            process.Refresh();
            return process.WorkingSet64;
        }
    }

    /// <param name="data">The server's data folder.</param>
    /// <param name="files">How many files it may have open at a time, connections included.</param>
    /// <param name="isBehindProxy">Whether a header tells the address of each device.</param>
    public static async Task<ServerProcess> Start(string data, int files = 4000, bool isBehindProxy = false)
    {
        string[] line = ["dotnet", typeof(BackendHost).Assembly.Location, "--urls", "http://127.0.0.1:0", "--data", data, "--only", "backend"];
        // Without this trap, the system would end the process when a file gets too long. Windows has neither of the limits.
        if (!OperatingSystem.IsWindows())
            line = ["sh", "-c", $"trap '' XFSZ; ulimit -n {files}; exec \"$@\"", "sh", .. line];
        var command = new ProcessStartInfo(line[0], line[1..])
        {
            RedirectStandardOutput = true,
            Environment = { ["ZORVIK_GAMESERVER"] = GamesPassword, ["ASPNETCORE_FORWARDEDHEADERS_ENABLED"] = $"{isBehindProxy}" },
        };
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

    /// <summary>An app's client for this server, with a token or without.</summary>
    public ApiClient App(string? token = null) =>
        new(new Configuration { BasePath = new ZorvikRemoteConfig(Address).BasePath, AccessToken = token }, web);

    /// <summary>Ends the process at once, without a chance to finish its work.</summary>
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
        if (limit.ExitCode != 0)
            throw new InvalidOperationException("The size of its files can't be limited.");
    }

    public void Dispose()
    {
        Kill();
        process.Dispose();
        web.Dispose();
    }
}

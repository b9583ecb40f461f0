using System.Globalization;
using System.Net;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Configuration;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Server;

/// <summary>Reads the command line. It reports a mistake before anything starts.</summary>
internal static class Options
{
    /// <summary>Our options, then those of ASP.NET Core. Its sections, such as "Kestrel:Endpoints:…", have a colon.</summary>
    private static readonly string[] Names =
    [
        "port", "data", "content", "games", "voices", "cameras", "outbox", "address", "only", "backend",
        "urls", "http_ports", "https_ports", "environment",
    ];

    public static void Check(string[] args)
    {
        for (var i = 0; i < args.Length; i++)
        {
            var (name, hasValue) = (args[i].Split('=')[0], args[i].Contains('='));
            if (!name.StartsWith("--", StringComparison.Ordinal)
                || (!name.Contains(':') && !Names.Contains(name[2..], StringComparer.OrdinalIgnoreCase)))
                throw new ArgumentException($"There is no option \"{name}\". --help tells which there are.");
            if (hasValue ? args[i].EndsWith('=') : ++i == args.Length || args[i].Length == 0 || args[i].StartsWith("--", StringComparison.Ordinal))
                throw new ArgumentException($"{name} needs a value. --help tells which.");
        }
    }

    /// <summary>
    /// Refuses a place to listen at whose port is no number. ASP.NET Core would take that for a part of the name, and listen on port 80 of all
    /// addresses.
    /// </summary>
    public static void CheckAddresses(IConfiguration options)
    {
        Check("urls", "");
        Check("http_ports", "http://*:");
        Check("https_ports", "https://*:");
        foreach (var endpoint in options.GetSection("Kestrel:Endpoints").GetChildren())
            Check($"{endpoint.Path}:Url", "");

        void Check(string name, string before)
        {
            foreach (var value in (options[name] ?? "").Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
            {
                var address = BindingAddress.Parse(before + value);
                var isHost = !address.Host.Contains(':') || IPAddress.TryParse(address.Host, out _) || address.IsUnixPipe || address.IsNamedPipe;
                if (!isHost || address.Port is < 0 or > ushort.MaxValue)
                    throw new ArgumentException($"--{name} needs a port, a number up to {ushort.MaxValue}, and \"{value}\" has none.");
            }
        }
    }

    /// <summary>The address of a server, without a "/" at the end.</summary>
    public static string Address(string name, string value) =>
        Web.IsAddress(value, out var address)
            ? address.AbsoluteUri.TrimEnd('/')
            : throw new ArgumentException($"--{name} has to be like https://cards.example.org, and not \"{value}\".");

    /// <summary>A folder that the server can read. One that it may not enter looks as if it were empty, or not there.</summary>
    public static string ExistingFolder(string name, string value) => Folder(name, value, "read", folder => Directory.GetFileSystemEntries(folder));

    /// <summary>A folder that the server can write. If it isn't there, it is made, so that other users of this machine can't read it.</summary>
    public static string WritableFolder(string name, string value) => Folder(name, value, "write", folder =>
    {
        AppData.MakeFolder(folder);
        File.Create(Path.Combine(folder, $"{Guid.NewGuid()}"), 1, FileOptions.DeleteOnClose).Dispose();
    });

    public static bool IsOn(string name, string value) =>
        value == "on" ? true : throw new ArgumentException($"--{name} can only be \"on\", and not \"{value}\".");

    private static string Folder(string name, string value, string use, Action<string> tryOut)
    {
        try
        {
            tryOut(value);
            return Path.GetFullPath(value);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new ArgumentException($"--{name} needs a folder that the user \"{Environment.UserName}\" can {use}. {error.Message}", error);
        }
    }

    /// <summary>The number behind the last colon of an option, if there is one. With "--port 0" the system finds a free one.</summary>
    public static ushort Port(string name, string? value, ushort usual) =>
        value is null ? usual
        : ushort.TryParse(value[(value.LastIndexOf(':') + 1)..], CultureInfo.InvariantCulture, out var port) && (port > 0 || name == "port") ? port
        : throw new ArgumentException($"--{name} needs a port, a number up to 65535, and \"{value}\" has none. --help shows examples.");
}

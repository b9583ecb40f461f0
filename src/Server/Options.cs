using System.Globalization;
using System.Net;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Configuration;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>What the host asks for on the command line and in environment variables. A mistake is reported before anything starts.</summary>
internal sealed class Options
{
    public const string Help = """
        --port 8080          the port of the backend for apps and game servers, on all addresses of this machine
        --data FOLDER        the folder of the database and of all other data
        --content FOLDER     decks, tables and more for all apps, as tools/Content writes them
        --games :7777        the port for games, over UDP. With a host before it, such as games.example:7777, apps connect to that host:
                             needed if they know this machine by another name than the backend
        --voices 7778        the port for voice chat, over UDP
        --cameras on         friends at a private table can see each other. For each table of four, the server receives up to 2.4 Mbit a second,
                             and sends up to 7.2
        --outbox FOLDER      letters that confirm an address or replace a password are written there as files, for a mail service to send
        --address ADDRESS    the address of this server for users, such as https://cards.example.org: it stands in the links of these letters,
                             and of those that friends send each other
        --only backend       runs only the backend. Other servers play the games
        --only games         runs only a game server, for the backend on another server. There can be any number of game servers
        --backend ADDRESS    the address of that backend, such as http://192.168.1.5:8080; without it, any user may join any game
        ZORVIK_GAMESERVER=PASSWORD    the password of the game servers at the backend; all servers need the same. With a name before it, as in
                             NAME:PASSWORD, their account has that name, otherwise "gameserver"
        ASPNETCORE_FORWARDEDHEADERS_ENABLED=true    needed behind a proxy: else all apps seem to have its address, and share the limits of one.
                             The proxy has to pass on the headers Host, with the port, X-Forwarded-For and X-Forwarded-Proto
        --urls, --Kestrel:Endpoints:… and the environment variables of ASP.NET Core set more: addresses, certificates.
        --Logging:LogLevel:Zorvik.Rooms Information    also logs the chat, and who joins and leaves a table; Zorvik.Requests logs what game
                             servers ask the backend, and Zorvik.Moves each move with all cards: 2 MB an hour for each player

        To back up a running server:  (umask 077; sqlite3 FOLDER/backend.db "VACUUM INTO 'COPY.db'"), each time into a new file
                                      (other ways to copy this file may damage the copy, or let all users of this machine read it)
        To go back to the copy:       end the server, remove backend.db, backend.db-wal and backend.db-shm, put the copy in their place,
                                      and give it to the user who runs the server
        To update:                    back up, end the server (Ctrl+C or SIGTERM), start the new version with the same options.
                                      Games in progress break off, and no rating changes.
        HOSTING.md, among the source files, tells all of this at length.
        """;

    private const ushort UsualWebPort = 8080, UsualGamePort = 7777, UsualVoicePort = 7778;

    /// <summary>Our options, then those of ASP.NET Core. Its sections, such as "Kestrel:Endpoints:…", have a colon.</summary>
    private static readonly string[] Names =
    [
        "port", "data", "content", "games", "voices", "cameras", "outbox", "address", "only", "backend",
        "urls", "http_ports", "https_ports", "environment",
    ];

    /// <param name="given">The command line and the environment variables.</param>
    /// <param name="settings">The settings of the backend. Some options replace parts of them.</param>
    public Options(IConfiguration given, ServiceSettings? settings)
    {
        CheckAddresses(given);
        if (given["port"] is not null || $"{given["urls"]}{given["http_ports"]}{given["https_ports"]}" is "")
            WebPort = Port("port", given["port"], UsualWebPort);
        IsBehindProxy = "true".Equals(given["ForwardedHeaders_Enabled"], StringComparison.OrdinalIgnoreCase);

        var only = given["only"];
        if (only is not (null or "backend" or "games"))
            throw new ArgumentException($"--only can be \"backend\" or \"games\", and not \"{only}\".");
        (HasBackend, HasGames) = (only != "games", only != "backend");
        if (!HasGames && (given["games"] ?? given["voices"]) is not null)
            throw new ArgumentException("A server with --only backend plays no games. Give --games and --voices to the servers with --only games.");
        if (!HasBackend && given["cameras"] is not null)
            throw new ArgumentException("The backend decides who can see each other. Give --cameras to the server with --only backend.");

        // If backend and game server share a process, any password will do.
        var account = given["ZORVIK_GAMESERVER"] is { Length: > 0 } known ? known : only is null ? $"{Guid.NewGuid()}" : null;
        if (account?.Contains(':') == false)
            account = $"gameserver:{account}";
        settings ??= new(given["data"] ?? Path.Combine(AppData.Of("Zorvik").Folder, "server")) { GameServer = account };
        Service = settings with
        {
            Cameras = given["cameras"] is { } cameras ? IsOn("cameras", cameras) : settings.Cameras,
            Address = given["address"] is { } address ? Address("address", address) : settings.Address,
            Content = given["content"] is { } content ? ExistingFolder("content", content) : settings.Content,
        };
        // If no letter can be written, the server doesn't start. Otherwise the first user who waits for a letter would find out. And with the
        // link in a letter, other users of this machine could take over the account.
        Outbox = given["outbox"] is { } outbox ? WritableFolder("outbox", outbox) : null;
        Site = new Uri(Service.Address ?? $"http://localhost:{WebPort ?? FindPort(given)}");

        var port = Port("games", given["games"], UsualGamePort);
        Games = new GameServerSettings(port, Port("voices", given["voices"], UsualVoicePort), Service.Folder)
        {
            Address = given["games"] is { } place && place.IndexOf(':') > 0 ? place : HasBackend ? $":{port}" : null,
        };
        if (HasGames && (HasBackend || given["backend"] is not null))
        {
            if (account?.Split(':', 2) is not [var name, var password])
                throw new ArgumentException("ZORVIK_GAMESERVER has to be set, to the same password as on the backend's side.");
            var server = given["backend"] is { } backend ? Address("backend", backend) : InProcess.Server;
            Backend = new Configuration { BasePath = new ZorvikRemoteConfig(server).BasePath, Username = name, Password = password };
        }
    }

    /// <summary>The port of the backend on all addresses of this machine; null if the host has set addresses in ASP.NET Core's own way.</summary>
    public ushort? WebPort { get; }

    public bool IsBehindProxy { get; }

    public bool HasBackend { get; }

    public bool HasGames { get; }

    /// <summary>The settings of the backend. A server that only plays games uses the folder and the clock.</summary>
    public ServiceSettings Service { get; }

    /// <summary>The folder for letters; null if none are sent.</summary>
    public string? Outbox { get; }

    /// <summary>The address of this server in letters.</summary>
    public Uri Site { get; }

    public GameServerSettings Games { get; }

    /// <summary>The address of the backend for the game server, and its account there; null if there is no backend.</summary>
    public Configuration? Backend { get; }

    public static bool PlaysGamesOnly(string[] args) => new ConfigurationBuilder().AddCommandLine(args).Build()["only"] == "games";

    public static void CheckNames(string[] args)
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
    private static void CheckAddresses(IConfiguration options)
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
    private static string Address(string name, string value) =>
        Web.IsAddress(value, out var address)
            ? address.AbsoluteUri.TrimEnd('/')
            : throw new ArgumentException($"--{name} has to be like https://cards.example.org, and not \"{value}\".");

    /// <summary>A folder that the server can read. One that it may not enter looks as if it were empty, or not there.</summary>
    private static string ExistingFolder(string name, string value) => Folder(name, value, "read", folder => Directory.GetFileSystemEntries(folder));

    /// <summary>A folder that the server can write. If it isn't there, it is made, so that other users of this machine can't read it.</summary>
    private static string WritableFolder(string name, string value) => Folder(name, value, "write", folder =>
    {
        AppData.MakeFolder(folder);
        File.Create(Path.Combine(folder, $"{Guid.NewGuid()}"), 1, FileOptions.DeleteOnClose).Dispose();
    });

    private static bool IsOn(string name, string value) =>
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
    private static ushort Port(string name, string? value, ushort usual) =>
        string.IsNullOrEmpty(value) ? usual
        : ushort.TryParse(value[(value.LastIndexOf(':') + 1)..], CultureInfo.InvariantCulture, out var port) && (port > 0 || name == "port") ? port
        : throw new ArgumentException($"--{name} needs a port, a number up to 65535, and \"{value}\" has none. --help shows examples.");

    /// <summary>The port of the first address that the host has set in ASP.NET Core's own way.</summary>
    private static int FindPort(IConfiguration given) =>
        given["urls"] is { } urls && BindingAddress.Parse(urls.Split(';')[0]).Port is > 0 and var port ? port
        : Port("http_ports", given["http_ports"]?.Split(';')[0], UsualWebPort);
}

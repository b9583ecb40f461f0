using System.Buffers;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Extensions.Configuration;
using Microsoft.Extensions.Configuration.Memory;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.FileProviders;
using Microsoft.Extensions.Hosting;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>The whole online side in one process, or half of it: the backend, and the game server.</summary>
public static class BackendHost
{
    private const ushort GamePort = 7777;
    private const ushort VoicePort = 7778;

    /// <summary>How many seconds the server waits at its end. The game server needs up to three of them for its last reports.</summary>
    private const int LongestStop = 5;

    /// <summary>The path at which apps look for additional art.</summary>
    private const string ContentPath = "/content";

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

    private static readonly Reply TooLarge =
        new(413, "application/json", """{"error":"INVALID_VALUE","message":"No request may be that large."}"""u8.ToArray());

    private static readonly Reply Unreadable =
        new(400, "application/json", """{"error":"INVALID_VALUE","message":"This request can't be read."}"""u8.ToArray());

    private static readonly Reply Failed =
        new(500, "application/json", """{"error":"UNEXPECTED","message":"The server has failed."}"""u8.ToArray());

    public static bool PlaysGamesOnly(string[] args) => new ConfigurationBuilder().AddCommandLine(args).Build()["only"] == "games";

    /// <param name="args">The command line.</param>
    /// <param name="settings">The settings of the backend. Some options of the command line replace parts of them.</param>
    public static WebApplication Create(string[] args, ServiceSettings? settings = null)
    {
        Options.Check(args);
        // The content root is the program's own folder, so that no settings in the current folder count.
        var builder = WebApplication.CreateBuilder(new WebApplicationOptions { Args = args, ContentRootPath = AppContext.BaseDirectory });
        var options = builder.Configuration;
        Options.CheckAddresses(options);
        if (options["port"] is not null || (options["urls"] ?? options["http_ports"] ?? options["https_ports"]) is null)
            builder.WebHost.UseUrls($"http://*:{Options.Port("port", options["port"], 8080)}");
        var isBehindProxy = "true".Equals(options["ForwardedHeaders_Enabled"], StringComparison.OrdinalIgnoreCase);
        var connections = new Connections(Connections.FindMostFiles(), isBehindProxy, settings?.Time ?? TimeProvider.System);
        builder.WebHost.ConfigureKestrel(server =>
        {
            server.Limits.MaxRequestBodySize = ZorvikService.LargestRequest;
            server.ConfigureEndpointDefaults(place => place.Use(next => connection => connections.Serve(connection, next)));
        });
        // Otherwise one request that never gets complete would hold up the end, and so the start of a new version, for 30 seconds.
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(LongestStop));
        options.Sources.Insert(0, new MemoryConfigurationSource { InitialData = HostLog.Settings });

        var only = options["only"];
        if (only is not (null or "backend" or "games"))
            throw new ArgumentException($"--only can be \"backend\" or \"games\", and not \"{only}\".");
        // If backend and game server share a process, any password will do.
        var account = options["ZORVIK_GAMESERVER"] is { Length: > 0 } given ? given : only is null ? $"{Guid.NewGuid()}" : null;
        if (account?.Contains(':') == false)
            account = $"gameserver:{account}";
        if (only == "backend" && (options["games"] ?? options["voices"]) is not null)
            throw new ArgumentException("A server with --only backend plays no games. Give --games and --voices to the servers with --only games.");
        if (only == "games" && options["cameras"] is not null)
            throw new ArgumentException("The backend decides who can see each other. Give --cameras to the server with --only backend.");
        var (port, voicePort) = (Options.Port("games", options["games"], GamePort), Options.Port("voices", options["voices"], VoicePort));
        settings ??= new(options["data"] ?? Path.Combine(AppData.Of("Zorvik").Folder, "server")) { GameServer = account };
        if (options["cameras"] is { } cameras)
            settings = settings with { Cameras = Options.IsOn("cameras", cameras) };
        if (options["address"] is { } known)
            settings = settings with { Address = Options.Address("address", known) };
        var folders = new Dictionary<string, string> { ["The data folder"] = settings.Folder };
        Uri? site = null;
        if (options["outbox"] is { } outbox)
        {
            folders["The outbox"] = outbox;
            var sitePort = options["port"] ?? options["http_ports"]?.Split(';')[0]
                ?? (options["urls"] is { } urls && BindingAddress.Parse(urls.Split(';')[0]).Port is > 0 and var bound ? $"{bound}" : "8080");
            site = new Uri(settings.Address ?? $"http://localhost:{sitePort}");
            // If no letter can be written, the server doesn't start. Otherwise the first user who waits for a letter would find out. And with the
            // link in a letter, other users of this machine could take over the account.
            settings = settings with { Mail = new Outbox(Options.WritableFolder("outbox", outbox), site, settings.Time).Write };
        }
        var content = options["content"] is { } art ? Options.ExistingFolder("content", art) : null;
        if (content is not null)
            settings = settings with { Content = content };
        var service = only == "games" ? null : new ZorvikService(settings with { ForgetsGuests = true });
        var opening = service is null ? null : new Opening(service, settings.Folder);
        GameServer? games = null;
        if (only != "backend")
        {
            games = new GameServer(
                new GameServerSettings(port, voicePort, settings.Folder)
                {
                    Address = options["games"] is { } address && address.IndexOf(':') > 0 ? address : service is null ? null : $":{port}",
                },
                Connect(service, options["backend"], account));
        }
        var health = new Health(settings.Time, folders, service, games);
        // These services start one after the other when the server has its port, and end before it frees the port.
        builder.Host.ConfigureContainer<IServiceCollection>((_, services) =>
        {
            if (opening is not null)
                services.AddHostedService(_ => opening);
            if (games is not null)
                services.AddHostedService(_ => games);
            services.AddHostedService(_ => health);
        });

        var app = builder.Build();
        var sending = new Sending();
        app.Use((context, next) => AnswerFailure(context, next, sending));
        if (site is { IsLoopback: true })
        {
            // The host's logging begins after this method.
            app.Lifetime.ApplicationStarted.Register(() => Log.Warning(
                $"The links in letters lead to {site}, which works on this machine only. Give another address with --address."));
        }
        if (opening is not null)
        {
            app.Use(async (context, next) =>
            {
                await opening.Done.WaitAsync(context.RequestAborted);
                await next(context);
            });
        }
        app.Map("/service", place => place.Run(context => sending.Send(context, health.Reply)));
        if (content is not null)
        {
            var files = new PhysicalFileProvider(content);
            app.UseStaticFiles(new StaticFileOptions { RequestPath = ContentPath, FileProvider = files });
        }
        else
        {
            // An empty list, so that no app reports a missing one.
            var nothing = new Reply(200, "application/json", "{}"u8.ToArray());
            app.Map(ContentPath, lists => lists.Run(context => sending.Send(context, nothing)));
        }
        if (service is not null)
        {
            LetterPages.AddTo(app, service);
            app.Map($"{ZorvikRemoteConfig.ServicePath}/message/events", events => events.Run(
                context => sending.SendEvents(context, () => EventStream.Send(context, service))));
            app.Map(ZorvikRemoteConfig.ServicePath + ZorvikService.PicturePath, pictures => pictures.Run(
                async context => await sending.SendPicture(context, async () => await Answer(context.Request, service))));
            app.Run(async context => await sending.Send(context, await Answer(context.Request, service)));
        }
        return app;
    }

    /// <summary>The game server's client for the backend; null if there is no backend.</summary>
    private static ApiClient? Connect(ZorvikService? service, string? address, string? account)
    {
        if (service is null && address is null)
            return null;
        if (account?.Split(':', 2) is not [var name, var password])
            throw new ArgumentException("ZORVIK_GAMESERVER has to be set, to the same password as on the backend's side.");
        var server = address is null ? InProcess.Server : Options.Address("backend", address);
        HttpMessageHandler way = service is null
            ? new SocketsHttpHandler { ConnectCallback = AnyAddress.Open, AllowAutoRedirect = false }
            : new OtherThread(new InProcess(service));
        return new ApiClient(
            new Configuration { BasePath = new ZorvikRemoteConfig(server).BasePath, Username = name, Password = password },
            new Web(way));
    }

    /// <summary>The path, still escaped. Otherwise, a "/" within an argument would look like one between two arguments.</summary>
    internal static string PathOf(HttpRequest request) =>
        request.HttpContext.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget.Split('?')[0];

    /// <summary>
    /// Answers requests that fail, such as those whose body is too large, broken or no form. ASP.NET Core would log each with a long stack
    /// trace, and so any sender could fill the disk.
    /// </summary>
    private static async Task AnswerFailure(HttpContext context, RequestDelegate next, Sending sending)
    {
        try
        {
            await next(context);
        }
        catch (Exception error) when (!context.Response.HasStarted && !context.RequestAborted.IsCancellationRequested)
        {
            // The end of the server cancels what is still being read.
            var isUnreadable = error is IOException or InvalidDataException or OperationCanceledException;
            if (!isUnreadable)
                Log.Exception(error, "A request has failed");
            await sending.Send(context, error is BadHttpRequestException { StatusCode: 413 } ? TooLarge : isUnreadable ? Unreadable : Failed);
        }
    }

    private static async Task<Reply> Answer(HttpRequest request, ZorvikService service)
    {
        var head = new Request(
            new HttpMethod(request.Method), $"{request.Scheme}://{request.Host}", PathOf(request),
            request.Headers.Authorization, request.ContentType, [])
        {
            Sender = SenderOf(request),
            Query = request.QueryString.Value ?? "",
            FriendLink = request.Headers[Configuration.FriendLinkHeader],
        };
        return await service.Answer(head, request.ContentLength, largest => ReadBody(request, largest), request.HttpContext.RequestAborted);
    }

    private static async Task<byte[]> ReadBody(HttpRequest request, int largest)
    {
        request.HttpContext.Features.GetRequiredFeature<IHttpMaxRequestBodySizeFeature>().MaxRequestBodySize = largest;
        // A sender can announce much, and send nothing. So memory is taken only for what has come, until the body is whole.
        var whole = await request.BodyReader.ReadAtLeastAsync(largest + 1, request.HttpContext.RequestAborted);
        var body = whole.Buffer.ToArray();
        request.BodyReader.AdvanceTo(whole.Buffer.End);
        return body;
    }

    /// <summary>The network address of the sender.</summary>
    internal static string? SenderOf(HttpRequest request) =>
        request.HttpContext.Connection.RemoteIpAddress is { } address ? NetworkAddress.Of(address) : null;
}

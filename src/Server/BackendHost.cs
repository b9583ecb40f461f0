using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Extensions.Configuration;
using Microsoft.Extensions.Configuration.Memory;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.FileProviders;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>The whole online side in one process, or one half of it: the backend, and the game server.</summary>
public static class BackendHost
{
    private const ushort GamePort = 7777;
    private const ushort VoicePort = 7778;

    /// <summary>Where apps look for more art than they bring along.</summary>
    private const string ContentPath = "/content";

    public const string Help = """
        --port 8080          where apps and game servers reach the backend, on all addresses of this machine
        --data FOLDER        where it keeps everything
        --content FOLDER     decks, tables and more for all apps, as tools/Content writes them
        --games :7777        where games are played: a port of this machine, over UDP. With a host before it, such as
                             games.example:7777, apps come in there; needed if they know this machine by another name than the backend
        --voices 7778        where friends talk: another port of this machine, over UDP
        --outbox FOLDER      where letters are written that confirm an address or replace a password, as files for a mail service to send
        --address ADDRESS    where people's browsers reach this server, such as https://cards.example.org: for the links in these letters
        --only backend       plays no games: that is up to other servers
        --only games         plays games for the backend of another server, as any number of servers can
        --backend ADDRESS    of that other server, such as http://192.168.1.5:8080; without it anybody may play anything there
        ZORVIK_GAMESERVER=name:password    by which game servers sign in; all need the same
        ASPNETCORE_FORWARDEDHEADERS_ENABLED=true    behind a proxy: else all apps seem to have the proxy's address, and share its limits
        --urls, --Kestrel:Endpoints:… and the environment variables of ASP.NET Core set more: addresses, certificates.
        --Logging:LogLevel:Zorvik.Rooms Information    also logs who comes to the tables, leaves and says what; Zorvik.Requests what game
                             servers ask the backend, and Zorvik.Moves each move, with everybody's cards: 2 MB an hour for each player

        To back up a running server:  sqlite3 FOLDER/backend.db ".backup 'COPY.db'"   (other ways to copy this file may damage the copy)
        To go back to the copy:       end the server, remove backend.db, backend.db-wal and backend.db-shm, put the copy in their place
        To update:                    back up, end the server (Ctrl+C or SIGTERM), start the new version with the same options.
                                      Games in progress break off, which changes nobody's rating.
        """;

    private static readonly Reply TooLarge =
        new(413, "application/json", """{"error":"INVALID_VALUE","message":"No request may be that large."}"""u8.ToArray());

    public static bool PlaysGamesOnly(string[] args) => new ConfigurationBuilder().AddCommandLine(args).Build()["only"] == "games";

    /// <param name="args">The command line.</param>
    /// <param name="settings">Those of the backend, unless the command line and the environment have them.</param>
    public static WebApplication Create(string[] args, ServiceSettings? settings = null)
    {
        Options.Check(args);
        // The settings of the folder in which somebody happens to start it have nothing to say.
        var builder = WebApplication.CreateBuilder(new WebApplicationOptions { Args = args, ContentRootPath = AppContext.BaseDirectory });
        var options = builder.Configuration;
        if (options["port"] is not null || options["urls"] is null)
            builder.WebHost.UseUrls($"http://*:{Options.Port("port", options["port"], 8080)}");
        builder.WebHost.ConfigureKestrel(server => server.Limits.MaxRequestBodySize = ZorvikService.LargestRequest);
        options.Sources.Insert(0, new MemoryConfigurationSource { InitialData = HostLog.Settings });

        var only = options["only"];
        if (only is not (null or "backend" or "games"))
            throw new ArgumentException($"--only can be \"backend\" or \"games\", and not \"{only}\".");
        // The two halves of one process need no password that anybody knows.
        var account = options["ZORVIK_GAMESERVER"] ?? (only is null ? $"games:{Guid.NewGuid()}" : null);
        if (only == "backend" && (options["games"] ?? options["voices"]) is not null)
            throw new ArgumentException("With --only backend nobody plays here. Give --games and --voices to the servers with --only games.");
        var (port, voicePort) = (Options.Port("games", options["games"], GamePort), Options.Port("voices", options["voices"], VoicePort));
        settings ??= new(options["data"] ?? Path.Combine(AppData.Of("Zorvik").Folder, "server")) { GameServer = account };
        var folders = new Dictionary<string, string> { ["The data folder"] = settings.Folder };
        if (options["outbox"] is { } outbox)
        {
            folders["The outbox"] = outbox;
            var site = options["address"] ?? $"http://localhost:{options["port"] ?? "8080"}";
            settings = settings with { Mail = new Outbox(outbox, site, settings.Time).Write };
        }
        if (options["content"] is { } art)
            settings = settings with { HostItems = Path.Combine(art, "items.json") };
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
        var health = new Health(settings.Time, folders, games);
        // These start one after the other once this server has its port, and end before it gives it back.
        builder.Host.ConfigureContainer<IServiceCollection>((_, services) =>
        {
            if (opening is not null)
                services.AddHostedService(_ => opening);
            if (games is not null)
                services.AddHostedService(_ => games);
            services.AddHostedService(_ => health);
        });

        var app = builder.Build();
        if (opening is not null)
        {
            app.Use(async (context, next) =>
            {
                await opening.Done.WaitAsync(context.RequestAborted);
                await next(context);
            });
        }
        app.Map("/service", place => place.Run(context => Send(context, health.Reply)));
        if (options["content"] is { } content)
        {
            var files = new PhysicalFileProvider(Path.GetFullPath(content));
            app.UseStaticFiles(new StaticFileOptions { RequestPath = ContentPath, FileProvider = files });
        }
        else
        {
            // An empty list, so that no app reports a missing one.
            var nothing = new Reply(200, "application/json", "{}"u8.ToArray());
            app.Map(ContentPath, lists => lists.Run(context => Send(context, nothing)));
        }
        if (service is not null)
        {
            LetterPages.AddTo(app, service);
            app.Map($"{ZorvikRemoteConfig.ServicePath}/message/events", events => events.Run(context => EventStream.Send(context, service)));
            app.Run(async context => await Send(context, await Answer(context.Request, service)));
        }
        return app;
    }

    /// <summary>The game server's way to its backend, if it has one.</summary>
    private static ApiClient? Connect(ZorvikService? service, string? address, string? account)
    {
        if (service is null && address is null)
            return null;
        if (account?.Split(':', 2) is not [var name, var password])
            throw new ArgumentException("ZORVIK_GAMESERVER has to be name:password, the same as on the backend's side.");
        HttpMessageHandler way = service is null ? new SocketsHttpHandler() : new OtherThread(new InProcess(service));
        return new ApiClient(
            new Configuration { BasePath = new ZorvikRemoteConfig(address ?? InProcess.Server).BasePath, Username = name, Password = password },
            new Web(way));
    }

    /// <summary>The path as it was sent: once unescaped, a "/" within an argument could no longer be told from one between two.</summary>
    internal static string PathOf(HttpRequest request) =>
        request.HttpContext.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget.Split('?')[0];

    private static async Task<Reply> Answer(HttpRequest request, ZorvikService service)
    {
        var head = new Request(
            new HttpMethod(request.Method), $"{request.Scheme}://{request.Host}", PathOf(request),
            request.Headers.Authorization, request.ContentType, [])
        {
            Sender = SenderOf(request),
            FriendLink = request.Headers[Configuration.FriendLinkHeader],
        };
        try
        {
            return await service.Answer(head, request.ContentLength, largest => ReadBody(request, largest), request.HttpContext.RequestAborted);
        }
        catch (BadHttpRequestException error) when (error.StatusCode == TooLarge.Status)
        {
            return TooLarge;
        }
    }

    private static async Task<byte[]> ReadBody(HttpRequest request, int largest)
    {
        request.HttpContext.Features.GetRequiredFeature<IHttpMaxRequestBodySizeFeature>().MaxRequestBodySize = largest;
        // As large as it will be: growing, it would take up to three times the memory.
        using var body = new MemoryStream((int)Math.Min(request.ContentLength ?? 0, largest));
        await request.Body.CopyToAsync(body, request.HttpContext.RequestAborted);
        return body.Length == body.Capacity ? body.GetBuffer() : body.ToArray();
    }

    /// <summary>Of the newer addresses everybody has as many as they like, which all begin the same.</summary>
    internal static string? SenderOf(HttpRequest request) => request.HttpContext.Connection.RemoteIpAddress switch
    {
        null => null,
        { IsIPv4MappedToIPv6: true } address => $"{address.MapToIPv4()}",
        { AddressFamily: AddressFamily.InterNetworkV6 } address => Convert.ToHexString(address.GetAddressBytes().AsSpan(0, 8)),
        var address => $"{address}",
    };

    private static async Task Send(HttpContext context, Reply reply)
    {
        context.Response.StatusCode = reply.Status;
        context.Response.ContentType = reply.ContentType;
        context.Response.ContentLength = reply.Body.Length;
        await context.Response.Body.WriteAsync(reply.Body, context.RequestAborted);
    }
}

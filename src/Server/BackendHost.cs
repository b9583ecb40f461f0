using System.Net;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Configuration.Memory;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>The whole online side in one process, or half of it: the backend, and the game server.</summary>
public static class BackendHost
{
    /// <summary>How many seconds the server waits at its end. The game server needs up to three of them for its last reports.</summary>
    private const int LongestStop = 5;

    /// <summary>Connections to the backend can take a third of the memory.</summary>
    private const int ConnectionsPart = 3;

    /// <summary>A proxy has a port for each of its connections to the server, and Linux gives it 28,232.</summary>
    private const int MostFromProxy = 28_000;

    /// <summary>In bytes.</summary>
    private const int BufferSize = 8 * 1024;

    /// <summary>The most bytes that a connection takes for itself, besides the bodies of its requests and replies.</summary>
    private const int ConnectionSize = 40_000;

    /// <param name="args">The command line.</param>
    /// <param name="settings">The settings of the backend. Some options of the command line replace parts of them.</param>
    public static WebApplication Create(string[] args, ServiceSettings? settings = null)
    {
        Options.CheckNames(args);
        // The content root is the program's own folder, so that no settings in the current folder count.
        var builder = WebApplication.CreateBuilder(new WebApplicationOptions { Args = args, ContentRootPath = AppContext.BaseDirectory });
        var options = new Options(builder.Configuration, settings);
        builder.Configuration.Sources.Insert(0, new MemoryConfigurationSource { InitialData = HostLog.Settings });
        SetUpKestrel(builder, options);

        settings = options.Service;
        var folders = new Dictionary<string, string> { ["The data folder"] = settings.Folder };
        if (options.Outbox is { } outbox)
        {
            folders["The outbox"] = outbox;
            settings = settings with { Mail = new Outbox(outbox, options.Site, settings.Time).Write };
        }
        var service = options.HasBackend ? new ZorvikService(settings) : null;
        var opening = service is null ? null : new Opening(service, settings.Folder);
        var games = options.HasGames ? new GameServer(options.Games, Connect(options.Backend, service)) : null;
        var health = new Health(settings.Time, folders, service, games);
        // These services start one after the other when the server has its port, and end before it frees the port.
        builder.Host.ConfigureContainer<IServiceCollection>((_, services) =>
        {
            foreach (var part in new IHostedService?[] { opening, games, health }.OfType<IHostedService>())
                services.AddSingleton(_ => part);
        });

        var app = builder.Build();
        if (options is { Outbox: not null, Site.IsLoopback: true })
        {
            // The host's logging begins after this method.
            app.Lifetime.ApplicationStarted.Register(() =>
            {
                var home = HomeAddress.Find(options.Site.Port) ?? IPAddress.Parse("192.168.1.5");
                Log.Warning(
                    $"The links in letters lead to {options.Site}, so nobody can open them on another device. To change that, add the address of "
                    + $"this server as people type it in their app, such as: --address http://{new IPEndPoint(home, options.Site.Port)}");
            });
        }
        Routes.AddTo(app, health, settings.Content, service, opening);
        return app;
    }

    /// <summary>
    /// Waits until the server has ended, and yields its exit code. It also ends if one of its services fails: then that is logged, and the code is 1,
    /// so that the system starts the server again.
    /// </summary>
    public static async Task<int> WaitForEnd(WebApplication server)
    {
        await server.WaitForShutdownAsync();
        var failures = server.Services.GetServices<IHostedService>().OfType<BackgroundService>()
            .Select(service => service.ExecuteTask?.Exception?.InnerException).OfType<Exception>().ToList();
        failures.ForEach(failure => Log.Exception(failure, "The server has ended, because a part of it has failed"));
        return failures.Count == 0 ? 0 : 1;
    }

    private static void SetUpKestrel(WebApplicationBuilder builder, Options options)
    {
        if (options.WebPort is { } port)
            builder.WebHost.UseUrls($"http://*:{port}");
        var files = Math.Min(Listeners.FindFreeFiles(), options.IsBehindProxy ? MostFromProxy : int.MaxValue);
        var budget = Budget.OfMemory(ConnectionsPart, options.Service.Time);
        // Of the files or ports, a quarter is left to the connections that are being closed.
        var size = Math.Max(ConnectionSize, budget.Most / (files * 3 / 4 + 1));
        builder.WebHost.ConfigureKestrel(server =>
        {
            server.Limits.MaxRequestBodySize = ZorvikService.LargestRequest;
            server.Limits.MaxResponseBufferSize = BufferSize;
            // The headers are kept for as long as the request lasts, and that of an event stream may last for days. Apps send less than a kilobyte.
            server.Limits.MaxRequestHeadersTotalSize = BufferSize;
            server.ConfigureEndpointDefaults(place =>
            {
                // With HTTP/2, a device could fill a megabyte for each connection with what nobody reads.
                place.Protocols = HttpProtocols.Http1;
                place.Use(next => async connection =>
                {
                    // A proxy connects when it has a request, which tells whose it is.
                    var network = !options.IsBehindProxy && connection.RemoteEndPoint is IPEndPoint sender
                        ? NetworkAddress.Of(sender.Address)
                        : connection.ConnectionId;
                    using var share = budget.Open(network, size, connection.Abort);
                    connection.Features.Set(share);
                    await next(connection);
                });
            });
        });
        // These buffers can be full for each connection whose device doesn't keep to HTTP. Usually, the first has a megabyte.
        builder.Services.Configure<SocketTransportOptions>(sockets => sockets.MaxReadBufferSize = sockets.MaxWriteBufferSize = BufferSize);
        builder.Services.AddSingleton<IConnectionListenerFactory>(services =>
            new Listeners(ActivatorUtilities.CreateInstance<SocketTransportFactory>(services), files));
        // Otherwise one request that never gets complete would hold up the end, and so the start of a new version, for 30 seconds.
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(LongestStop));
    }

    /// <summary>The game server's client for the backend; null if there is no backend.</summary>
    private static ApiClient? Connect(Configuration? backend, ZorvikService? service) => backend is null ? null : new ApiClient(backend, new Web(
        service is null
            ? new SocketsHttpHandler { ConnectCallback = AnyAddress.Open, AllowAutoRedirect = false }
            : new OtherThread(new InProcess(service))));
}

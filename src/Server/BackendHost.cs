using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Extensions.Configuration;
using Microsoft.Extensions.FileProviders;
using Microsoft.Extensions.Logging;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>Opens the backend to other machines.</summary>
public static class BackendHost
{
    private const int LargestRequest = 8 * 1024 * 1024;

    /// <summary>Where apps look for more art than they bring along.</summary>
    private const string ContentPath = "/content";

    public const string Help = """
        --port 8080      where the server listens, on all addresses of this machine
        --data FOLDER    where it keeps everything
        --urls, --Kestrel:Endpoints:… and the environment variables of ASP.NET Core set more: addresses, certificates.
        --content FOLDER     decks, tables and more for all apps, as tools/Content writes them
        --games HOST:PORT    where games are played: port 7777 of this machine, unless told otherwise
        ZORVIK_GAMESERVER=name:password lets game servers in that sign in with these.
        """;

    /// <param name="args">The command line.</param>
    /// <param name="settings">Those of the backend, unless the command line and the environment have them.</param>
    public static WebApplication Create(string[] args, ServiceSettings? settings = null)
    {
        // The settings of the folder in which somebody happens to start it have nothing to say.
        var builder = WebApplication.CreateBuilder(new WebApplicationOptions { Args = args, ContentRootPath = AppContext.BaseDirectory });
        var options = builder.Configuration;
        if (options["port"] is not null || options["urls"] is null)
            builder.WebHost.UseUrls($"http://*:{options.GetValue("port", 8080)}");
        builder.WebHost.ConfigureKestrel(server => server.Limits.MaxRequestBodySize = LargestRequest);
        // Its notes on each request would hold e-mail addresses.
        builder.Logging.AddFilter("Microsoft.AspNetCore", LogLevel.Warning);

        var service = new ZorvikService(settings ?? new(options["data"] ?? Path.Combine(AppData.Of("Zorvik").Folder, "server"))
        {
            GameServer = options["ZORVIK_GAMESERVER"],
            GameServerAddress = options["games"],
        });
        service.CheckDatabase();

        var app = builder.Build();
        var up = new Reply(200, "application/json", """{"health":"up"}"""u8.ToArray());
        app.Map("/service", health => health.Run(context => Send(context, up)));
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
        app.Map($"{ZorvikRemoteConfig.ServicePath}/message/events", events => events.Run(context => EventStream.Send(context, service)));
        app.Run(async context => await Send(context, service.Answer(await Read(context.Request))));
        return app;
    }

    private static async Task<Request> Read(HttpRequest request)
    {
        using var body = new MemoryStream();
        await request.Body.CopyToAsync(body, request.HttpContext.RequestAborted);
        // The path as it was sent: once unescaped, a "/" within an argument could no longer be told from one between two.
        var path = request.HttpContext.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget.Split('?')[0];
        return new Request(
            new HttpMethod(request.Method), $"{request.Scheme}://{request.Host}", path,
            request.Headers.Authorization, request.ContentType, body.ToArray());
    }

    private static async Task Send(HttpContext context, Reply reply)
    {
        context.Response.StatusCode = reply.Status;
        context.Response.ContentType = reply.ContentType;
        context.Response.ContentLength = reply.Body.Length;
        await context.Response.Body.WriteAsync(reply.Body, context.RequestAborted);
    }
}

using System.Net;
using System.Text;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Extensions.FileProviders;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>What the server answers at which path.</summary>
internal static class Routes
{
    /// <summary>The path at which apps look for additional art.</summary>
    private const string ContentPath = "/content";

    private static readonly Reply TooLarge =
        new(413, "application/json", """{"error":"INVALID_VALUE","message":"No request may be that large."}"""u8.ToArray());

    private static readonly Reply Unreadable =
        new(400, "application/json", """{"error":"INVALID_VALUE","message":"This request can't be read."}"""u8.ToArray());

    private static readonly Reply Failed =
        new(500, "application/json", """{"error":"UNEXPECTED","message":"The server has failed."}"""u8.ToArray());

    /// <param name="app">The server.</param>
    /// <param name="health">Tells how the server is doing.</param>
    /// <param name="content">The folder with the host's art, if there is one.</param>
    /// <param name="service">The backend; null if it is on another server.</param>
    /// <param name="opening">Until it is done, all requests wait.</param>
    public static void AddTo(WebApplication app, Health health, string? content, ZorvikService? service, Opening? opening)
    {
        app.Use(async (context, next) =>
        {
            // A device can send thousands of requests in one go. Others have their turn after each.
            await Task.Yield();
            await AnswerFailure(context, next);
        });
        var hasWarned = false;
        app.Use((context, next) =>
        {
            // A server that knows of its proxy has replaced the proxy's address by that of the device.
            if (!hasWarned && context.Request.Headers.ContainsKey("X-Forwarded-For")
                && context.Connection.RemoteIpAddress is { } sender && IPAddress.IsLoopback(sender))
            {
                hasWarned = true;
                Log.Warning("All people who come through the proxy on this machine share the limits of one network address. "
                    + "To change that, set ASPNETCORE_FORWARDEDHEADERS_ENABLED=true.");
            }
            return next(context);
        });
        app.Use(async (context, next) =>
        {
            var share = ShareOf(context);
            share?.GiveTo(SenderOf(context.Request) ?? "");
            // A photo goes into a file as it arrives, and all other bodies into the memory, where they grow by doubling.
            var length = context.Request.Headers.TransferEncoding.Count > 0 ? ZorvikService.LargestRequest : context.Request.ContentLength ?? 0;
            using var counted = share?.Hold(2 * Math.Min(length, ZorvikService.LargestRequest));
            if (share is { IsNeededByOthers: true })
                context.Response.Headers.Connection = "close";
            await next(context);
        });
        if (opening is not null)
        {
            app.Use(async (context, next) =>
            {
                await opening.Done.WaitAsync(context.RequestAborted);
                await next(context);
            });
        }
        app.Map("/service", place => place.Run(context => Send(context, health.Reply)));
        if (content is not null)
        {
            app.UseStaticFiles(new StaticFileOptions { RequestPath = ContentPath, FileProvider = new PhysicalFileProvider(content) });
        }
        else
        {
            // An empty list, so that no app reports a missing one.
            var nothing = new Reply(200, "application/json", "{}"u8.ToArray());
            app.Map(ContentPath, lists => lists.Run(context => Send(context, nothing)));
        }
        if (service is null)
            return;
        LetterPages.AddTo(app, service);
        // Friends are told this address for the app, and some open it in a browser.
        var welcome = LetterPages.Page("This is a server for Zorvik", "To play here, type its address in Zorvik, on the page “Friends”.");
        app.MapWhen(
            context => context.Request.Path == "/",
            place => place.Run(context => Send(context, new Reply(200, "text/html; charset=utf-8", Encoding.UTF8.GetBytes(welcome)))));
        app.Map($"{ZorvikRemoteConfig.ServicePath}/message/events", events => events.Run(context => EventStream.Send(context, service)));
        app.Run(async context => await Send(context, await Answer(context.Request, service)));
    }

    /// <summary>The path, still escaped. Otherwise, a "/" within an argument would look like one between two arguments.</summary>
    internal static string PathOf(HttpRequest request) =>
        request.HttpContext.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget.Split('?')[0];

    /// <summary>The network address of the sender.</summary>
    internal static string? SenderOf(HttpRequest request) =>
        request.HttpContext.Connection.RemoteIpAddress is { } address ? NetworkAddress.Of(address) : null;

    /// <summary>What the connection takes; null for one that isn't counted.</summary>
    internal static Budget.Share? ShareOf(HttpContext context) => context.Features.Get<Budget.Share>();

    private static async Task Send(HttpContext context, Reply reply)
    {
        // The reply is in the memory until the device has received it.
        using var counted = ShareOf(context)?.Hold(reply.Kept);
        context.Response.StatusCode = reply.Status;
        context.Response.ContentType = reply.ContentType;
        context.Response.ContentLength = reply.Length;
        await foreach (var piece in reply.Pieces.WithCancellation(context.RequestAborted))
            await context.Response.Body.WriteAsync(piece, context.RequestAborted);
    }

    /// <summary>A server that knows of its proxy has replaced the first header by the second. Devices can claim any address in them.</summary>
    private static bool IsFromHere(HttpRequest request) =>
        request.HttpContext.Connection.RemoteIpAddress is { } sender && IPAddress.IsLoopback(sender)
        && !request.Headers.ContainsKey("X-Forwarded-For") && !request.Headers.ContainsKey("X-Original-For");

    /// <summary>
    /// Answers requests that fail, such as those whose body is too large, broken or no form. ASP.NET Core would log each with a long stack
    /// trace, and so any sender could fill the disk.
    /// </summary>
    private static async Task AnswerFailure(HttpContext context, RequestDelegate next)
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
            await Send(context, error is BadHttpRequestException { StatusCode: 413 } ? TooLarge : isUnreadable ? Unreadable : Failed);
        }
    }

    private static async Task<Reply> Answer(HttpRequest request, ZorvikService service)
    {
        var (sender, share) = (SenderOf(request), ShareOf(request.HttpContext));
        var head = new Request(
            new HttpMethod(request.Method), $"{request.Scheme}://{request.Host}", PathOf(request),
            request.Headers.Authorization, request.ContentType, [])
        {
            Sender = sender,
            IsFromHere = IsFromHere(request),
            Admitted = user => share?.GiveTo(sender ?? "", user),
            Query = request.QueryString.Value ?? "",
            FriendLink = request.Headers[Configuration.FriendLinkHeader],
        };
        return await service.Answer(head, request.ContentLength, Open, request.HttpContext.RequestAborted);

        Stream Open(int largest)
        {
            request.HttpContext.Features.GetRequiredFeature<IHttpMaxRequestBodySizeFeature>().MaxRequestBodySize = largest;
            return request.Body;
        }
    }
}

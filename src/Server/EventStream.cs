using System.Globalization;
using System.Threading.Channels;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>Sends one device its events as server-sent events, for as long as it is connected.</summary>
internal static class EventStream
{
    /// <summary>After so long without an event, a comment is sent. Only writing shows whether the device is gone.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(15);

    public static async Task Send(HttpContext context, ZorvikService service)
    {
        var pushToken = Routes.PathOf(context.Request).Split("/message/events/") is [_, var text] ? Uri.UnescapeDataString(text) : "";
        if (pushToken.Length == 0)
        {
            context.Response.StatusCode = StatusCodes.Status404NotFound;
            return;
        }
        var events = Channel.CreateUnbounded<ServiceEvent>();
        string? known = context.Request.Headers["Last-Event-ID"];
        // If the device sends something that is no number, it may have missed any event.
        var last = string.IsNullOrEmpty(known) ? service.FindLastEvent() : long.TryParse(known, CultureInfo.InvariantCulture, out var id) ? id : 0;
        using var listening = service.Listen(pushToken, last, one => events.Writer.TryWrite(one));
        using var end = CancellationTokenSource.CreateLinkedTokenSource(
            context.RequestAborted, context.RequestServices.GetRequiredService<IHostApplicationLifetime>().ApplicationStopping);
        context.Response.ContentType = "text/event-stream";
        context.Response.Headers.CacheControl = "no-store";
        // Otherwise, a proxy such as nginx holds events back until it has some kilobytes of them.
        context.Response.Headers["X-Accel-Buffering"] = "no";
        try
        {
            // With this id, a device that loses the connection before the first event can still ask for what it has missed.
            await Write($"id: {last}\n\n");
            while (true)
                await Write(await Next(events.Reader, end.Token) is { } one ? $"id: {one.Id}\ndata: {one.ToJson()}\n\n" : ":\n\n");
        }
        catch (OperationCanceledException)
        {
            // The device has disconnected, or the server is stopping.
        }

        async Task Write(string text)
        {
            await context.Response.WriteAsync(text, end.Token);
            await context.Response.Body.FlushAsync(end.Token);
        }
    }

    /// <summary>The next event; null after a long silence.</summary>
    private static async Task<ServiceEvent?> Next(ChannelReader<ServiceEvent> events, CancellationToken ct)
    {
        using var silence = CancellationTokenSource.CreateLinkedTokenSource(ct);
        silence.CancelAfter(LongestSilence);
        try
        {
            return await events.ReadAsync(silence.Token);
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            return null;
        }
    }
}

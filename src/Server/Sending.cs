using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Sends replies. Each takes memory until its device has received it. So a network address that asks for much and reads none of it gets only
/// short replies, until it reads.
/// </summary>
internal sealed class Sending
{
    /// <summary>In bytes. A whole school that loads its friends' pictures needs less.</summary>
    private const int MostOnTheWay = 100 * 1024 * 1024;

    /// <summary>The memory that an open stream of events takes, in bytes.</summary>
    private const int SizeOfStream = 25 * 1024;

    /// <summary>A larger piece would be copied as a whole before the device has read any of it.</summary>
    private const int LargestPiece = 64 * 1024;

    private static readonly Reply Busy =
        new(409, "application/json", """{"error":"BUSY","message":"Too much is on its way to this network already."}"""u8.ToArray());

    /// <summary>The bytes on their way to each network address.</summary>
    private readonly ConcurrentDictionary<string, long> onTheWay = new();

    /// <summary>
    /// Sends a reply, unless it is large and too much is on the way already. Short ones are always sent, so that a device that reads slowly
    /// doesn't keep the others in its network from playing.
    /// </summary>
    public Task Send(HttpContext context, Reply reply)
    {
        var network = NetworkOf(context);
        if (reply.Body.Length > LargestPiece && !HasRoom(network))
            reply = Busy;
        return Count(network, reply.Body.Length, async () =>
        {
            context.Response.StatusCode = reply.Status;
            context.Response.ContentType = reply.ContentType;
            context.Response.ContentLength = reply.Body.Length;
            for (var start = 0; start < reply.Body.Length; start += LargestPiece)
            {
                var piece = reply.Body.AsMemory(start, Math.Min(LargestPiece, reply.Body.Length - start));
                await context.Response.Body.WriteAsync(piece, context.RequestAborted);
            }
        });
    }

    /// <summary>Sends a user's picture, unless too much is on the way already. Then the picture isn't even read.</summary>
    public async Task SendPicture(HttpContext context, Func<Task<Reply>> read) =>
        await Send(context, HasRoom(NetworkOf(context)) ? await read() : Busy);

    /// <summary>
    /// Sends a device its events for as long as it is connected. These streams are counted apart from replies, so that an app without one can
    /// still send requests.
    /// </summary>
    public Task SendEvents(HttpContext context, Func<Task> send)
    {
        var streams = $"events {NetworkOf(context)}";
        return HasRoom(streams) ? Count(streams, SizeOfStream, send) : Send(context, Busy);
    }

    private static string NetworkOf(HttpContext context) => Routes.SenderOf(context.Request) ?? "";

    private bool HasRoom(string way) => onTheWay.GetValueOrDefault(way) < MostOnTheWay;

    private async Task Count(string way, int size, Func<Task> send)
    {
        onTheWay.AddOrUpdate(way, size, (_, sum) => sum + size);
        try
        {
            await send();
        }
        finally
        {
            onTheWay.AddOrUpdate(way, 0, (_, sum) => sum - size);
            onTheWay.TryRemove(KeyValuePair.Create(way, 0L));
        }
    }
}

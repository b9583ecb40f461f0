using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Sends replies. Each takes memory until its device has received it. So a network address that asks for much and reads none of it gets only
/// short replies, until it reads. Pictures that devices send take memory, too, and are counted with them.
/// </summary>
internal sealed class Sending
{
    /// <summary>In bytes. A whole school that loads its friends' pictures needs less.</summary>
    private const int MostOnTheWay = 100 * 1024 * 1024;

    /// <summary>In bytes, to all network addresses together.</summary>
    private static readonly long MostOfAll = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 4;

    /// <summary>The most event streams that one network address can have. Each takes 25 KB of memory.</summary>
    private const int MostStreams = 4000;

    /// <summary>In bytes. All replies but pictures are shorter: the longest is the store's list, with 34 KB.</summary>
    private const int LongestShortReply = 64 * 1024;

    /// <summary>In bytes. A larger piece would be copied as a whole before the device has read any of it.</summary>
    private const int LargestPiece = 16 * 1024;

    /// <summary>The bytes of pictures on their way to and from each network address.</summary>
    private readonly ConcurrentDictionary<string, long> onTheWay = new();

    /// <summary>How many event streams each network address has.</summary>
    private readonly ConcurrentDictionary<string, long> streams = new();

    /// <summary>Whether the sender of a request can get another large reply, or send a picture.</summary>
    public bool HasRoom(HttpContext context) =>
        onTheWay.GetValueOrDefault(NetworkOf(context)) < MostOnTheWay && onTheWay.Values.Sum() < MostOfAll;

    /// <summary>
    /// Sends a reply, unless it is large and too much is on the way already. Short ones are always sent, so that a device that reads slowly
    /// doesn't keep the others in its network from playing.
    /// </summary>
    public async Task Send(HttpContext context, Reply reply)
    {
        var isLarge = reply.Body.Length > LongestShortReply;
        if (isLarge && !HasRoom(context))
            reply = Reply.Busy;
        using var counted = isLarge ? Count(context, reply.Body.Length) : null;
        context.Response.StatusCode = reply.Status;
        context.Response.ContentType = reply.ContentType;
        context.Response.ContentLength = reply.Body.Length;
        for (var start = 0; start < reply.Body.Length; start += LargestPiece)
        {
            var piece = reply.Body.AsMemory(start, Math.Min(LargestPiece, reply.Body.Length - start));
            await context.Response.Body.WriteAsync(piece, context.RequestAborted);
        }
    }

    /// <summary>
    /// Sends a device its events for as long as it is connected. These streams are counted apart from pictures, so that devices that
    /// send or read those slowly keep no other from hearing of an invitation.
    /// </summary>
    public async Task SendEvents(HttpContext context, Func<Task> send)
    {
        var network = NetworkOf(context);
        if (streams.GetValueOrDefault(network) < MostStreams)
        {
            using var counted = Count(streams, network, 1);
            await send();
        }
        else
            await Send(context, Reply.Busy);
    }

    /// <summary>Counts bytes on their way to or from a device until the result is disposed.</summary>
    public Subscription Count(HttpContext context, long size) => Count(onTheWay, NetworkOf(context), size);

    private static string NetworkOf(HttpContext context) => Routes.SenderOf(context.Request) ?? "";

    private static Subscription Count(ConcurrentDictionary<string, long> counts, string network, long amount)
    {
        Add(amount);
        return new Subscription(() => Add(-amount));

        void Add(long more)
        {
            counts.AddOrUpdate(network, more, (_, sum) => sum + more);
            counts.TryRemove(KeyValuePair.Create(network, 0L));
        }
    }
}

using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Sends replies. Each takes memory until its device has received it. So a network address that asks for much and reads none of it gets no
/// more, until it reads.
/// </summary>
internal sealed class Sending
{
    /// <summary>In bytes. A whole school that loads its friends' pictures needs less.</summary>
    private const int MostOnTheWay = 100 * 1024 * 1024;

    /// <summary>A larger piece would be copied as a whole before the device has read any of it.</summary>
    private const int LargestPiece = 64 * 1024;

    private static readonly Reply Busy =
        new(409, "application/json", """{"error":"BUSY","message":"This network has not read its last replies yet."}"""u8.ToArray());

    /// <summary>The bytes on their way to each network address.</summary>
    private readonly ConcurrentDictionary<string, long> onTheWay = new();

    /// <summary>Sends the answer to a request, unless too much is on the way already. Then the answer isn't even made.</summary>
    public async Task Send(HttpContext context, Func<Task<Reply>> answer) =>
        await Send(context, onTheWay.GetValueOrDefault(NetworkOf(context)) < MostOnTheWay ? await answer() : Busy);

    public async Task Send(HttpContext context, Reply reply)
    {
        var (network, size) = (NetworkOf(context), reply.Body.Length);
        onTheWay.AddOrUpdate(network, size, (_, sum) => sum + size);
        try
        {
            context.Response.StatusCode = reply.Status;
            context.Response.ContentType = reply.ContentType;
            context.Response.ContentLength = size;
            for (var start = 0; start < size; start += LargestPiece)
                await context.Response.Body.WriteAsync(reply.Body.AsMemory(start, Math.Min(LargestPiece, size - start)), context.RequestAborted);
        }
        finally
        {
            onTheWay.AddOrUpdate(network, 0, (_, sum) => sum - size);
            onTheWay.TryRemove(KeyValuePair.Create(network, 0L));
        }
    }

    private static string NetworkOf(HttpContext context) => BackendHost.SenderOf(context.Request) ?? "";
}

using System.Buffers;
using System.Data.Common;
using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using Dapper;
using Microsoft.Data.Sqlite;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// The profile pictures of users, which only their friends see. Each has an address of its own, so that apps can keep what they have
/// loaded. The address can't be guessed.
/// </summary>
internal static class Pictures
{
    /// <summary>The largest form in which a picture is sent.</summary>
    public const int LargestForm = LargestSize + 10_000;

    private const int Megabyte = 1024 * 1024;
    private const int LargestSize = 5 * Megabyte;

    /// <summary>In bytes. Accounts and games need a disk with some space, photos can do without.</summary>
    private const int LeastSpace = 200 * Megabyte;

    /// <summary>In bytes. For each part, SQLite goes through the picture from its beginning, so small parts would take a processor long.</summary>
    private const int LargestPart = 128 * 1024;

    private const string Place = ZorvikService.PicturePath + "/";

    private static Refusal Refused => new("PICTURE_REFUSED", "A picture is a JPEG or PNG file of at most 5 MB and 2 million pixels.");

    public static AssetDTO? Of(Call call, long userId)
    {
        var (id, secret, size) = call.Data.QuerySingleOrDefault<(long, string, long)>(
            "SELECT id, secret, length(content) FROM picture WHERE user_id = @userId", new { userId });
        return id == 0 ? null : new AssetDTO { MediaId = id, Url = $"{call.Request.BasePath}{Place}{id}-{secret}", SizeInBytes = size };
    }

    /// <summary>Refuses a picture before it is read, if it is too large, or if too many have come.</summary>
    public static void Expect(Call call, long? length)
    {
        if (length > LargestForm)
            throw Refused;
        CheckSpace(call.Settings.Folder, call.Usage);
        call.Count(Limit.BytesOfPictures, (int)(length ?? LargestForm));
    }

    /// <summary>
    /// Receives the form with a picture into a file, which is gone when it is closed. In the memory, a thousand slow senders would need gigabytes.
    /// </summary>
    public static async Task<Stream> Receive(Stream form, string folder, Usage usage, CancellationToken ct)
    {
        var path = Path.Combine(folder, $"{Guid.NewGuid()}.photo");
        FileStream? file = null;
        var isArriving = false;
        try
        {
            file = new FileStream(path, FileMode.CreateNew, FileAccess.ReadWrite, FileShare.Delete, bufferSize: 0, useAsync: true);
            File.Delete(path);
            var piece = new byte[Reply.LargestPiece];
            while (true)
            {
                isArriving = true;
                var length = await form.ReadAsync(piece, ct);
                isArriving = false;
                if (length == 0)
                    return file;
                CheckSpace(folder, usage);
                await file.WriteAsync(piece.AsMemory(0, length), ct);
            }
        }
        catch (Exception error)
        {
            if (file is not null)
                await file.DisposeAsync();
            if (isArriving || error is Refusal or OperationCanceledException)
                throw;
            throw NoRoom(usage, $"Photos can't be saved: {error.Message}");
        }
    }

    public static void Set(Call call, long userId, byte[] content)
    {
        if (content.Length > LargestSize || PictureFile.Read(content) is not (var type, > 0 and <= ProfilePhoto.MostPixels))
            throw Refused;
        call.Data.Execute(
            "INSERT OR REPLACE INTO picture (user_id, secret, type, content) VALUES (@userId, @Secret, @type, @content)",
            new { userId, Secret = RandomNumberGenerator.GetHexString(32), type, content });
    }

    public static void Remove(Call call, long userId) => call.Data.Execute("DELETE FROM picture WHERE user_id = @userId", new { userId });

    /// <summary>The picture, if the request is for one.</summary>
    public static Reply? Answer(Call call, Database database, Turns turns)
    {
        var target = call.Request.Target;
        if (call.Request.Method != HttpMethod.Get || !target.StartsWith(Place, StringComparison.Ordinal))
            return null;
        var (id, type, length) = call.Data.QuerySingleOrDefault<(long, string, long)>(
            "SELECT id, type, length(content) FROM picture WHERE id = @Id AND @Name = id || '-' || secret",
            new { Id = target[Place.Length..].Split('-')[0], Name = target[Place.Length..] });
        if (id == 0)
            return null;
        // Thousands of new arrays would fill the memory until the next garbage collection.
        var part = ArrayPool<byte>.Shared.Rent(LargestPart);
        // Most photos have only this part, and arrive even if their user replaces them at this moment.
        Fill(call.Data, id, part.AsSpan(0, (int)Math.Min(length, LargestPart)), start: 0);
        return new Reply(200, type, [])
        {
            Length = length,
            Kept = Math.Min(length, LargestPart),
            Pieces = Read(part, database, id, length, turns, call.Request.Sender),
        };
    }

    /// <summary>Reads each later part for itself. A request that reads for long would keep the log of the last changes from being emptied.</summary>
    private static async IAsyncEnumerable<ReadOnlyMemory<byte>> Read(
        byte[] part, Database database, long id, long length, Turns turns, string? sender, [EnumeratorCancellation] CancellationToken ct = default)
    {
        try
        {
            for (var start = 0L; start < length; start += LargestPart)
            {
                var size = (int)Math.Min(LargestPart, length - start);
                if (start > 0)
                {
                    using var turn = await turns.Wait(sender, ct).ConfigureAwait(false);
                    using var data = database.Open();
                    Fill(data, id, part.AsSpan(0, size), start);
                }
                for (var sent = 0; sent < size; sent += Reply.LargestPiece)
                    yield return part.AsMemory(sent, Math.Min(Reply.LargestPiece, size - sent));
            }
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(part);
        }
    }

    private static void Fill(DbConnection data, long id, Span<byte> part, long start)
    {
        using var content = new SqliteBlob((SqliteConnection)data, "picture", "content", id, readOnly: true) { Position = start };
        content.ReadExactly(part);
    }

    private static void CheckSpace(string folder, Usage usage)
    {
        if (new DriveInfo(Path.GetFullPath(folder)).AvailableFreeSpace >= LeastSpace)
            return;
        throw NoRoom(usage, $"Photos are refused until the disk of {folder} has {LeastSpace / Megabyte} MB left.");
    }

    private static Refusal NoRoom(Usage usage, string reason)
    {
        if (usage.TryTake(new Use(Limit.Complaints, "photos")))
            Log.Warning(reason);
        return Refusal.NoRoom;
    }
}

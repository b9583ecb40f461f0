namespace Tavorin.Zorvik.Service.Data;

/// <summary>A file of which the disk may no longer be able to read a part.</summary>
internal static class DamagedFile
{
    /// <summary>In bytes. Disks lose no smaller part.</summary>
    private const int PartSize = 4096;

    /// <summary>
    /// What a copy has in place of a part that can't be read. SQLite takes it for damage in every page, while zeros could be the end of a photo.
    /// </summary>
    public static readonly byte[] LostPart = [.. Enumerable.Repeat("LOST"u8.ToArray(), PartSize / 4).SelectMany(word => word)];

    /// <summary>Whether a photo from such a copy lacks a part.</summary>
    public static bool HasLostPart(ReadOnlySpan<byte> content) => content.IndexOf(LostPart.AsSpan(0, 16)) >= 0;

    /// <summary>
    /// Copies a database. Where the disk can't be read any more, SQLite can't write either. So another file with the rest takes the database's
    /// place, and the database itself becomes the copy.
    /// </summary>
    /// <exception cref="IOException">Nothing can be read, such as while a network is down.</exception>
    public static void Copy(string path, string copy)
    {
        var rest = $"{copy}.rest";
        try
        {
            if (TryCopy(path, rest))
                File.Move(rest, copy, overwrite: true);
            else
                File.Replace(rest, path, copy);
        }
        finally
        {
            File.Delete(rest);
        }
    }

    /// <summary>
    /// Copies a file, with <see cref="LostPart"/> for what can't be read. False if there is any. Some file systems make a copy without reading the
    /// file if they are asked for one, so this reads each part.
    /// </summary>
    private static bool TryCopy(string path, string copy)
    {
        using var from = File.OpenHandle(path, share: FileShare.ReadWrite);
        using var to = Database.CreateFile(copy);
        var part = new byte[PartSize];
        to.SetLength(RandomAccess.GetLength(from));
        var parts = (int)((to.Length + PartSize - 1) / PartSize);
        var left = Enumerable.Range(0, parts).ToList();
        // An error may last for a moment only, so what is left is tried again for as long as that helps.
        while (left.RemoveAll(TryCopyPart) > 0)
            to.Flush(flushToDisk: true);
        if (parts > 0 && left.Count == parts)
            throw new IOException($"{path} can't be read.");
        return left.Count == 0;

        bool TryCopyPart(int index)
        {
            int length;
            var start = (long)index * PartSize;
            try
            {
                length = RandomAccess.Read(from, part, start);
            }
            catch (IOException)
            {
                RandomAccess.Write(to.SafeFileHandle, LostPart, start);
                return false;
            }
            RandomAccess.Write(to.SafeFileHandle, part.AsSpan(0, length), start);
            return true;
        }
    }
}

using System.Diagnostics;

namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>Writes files in one step: a reader finds the old content or the new one, never a part of it.</summary>
public static class WholeFile
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(0.2), Pause = TimeSpan.FromMilliseconds(10);

    /// <param name="path">The file.</param>
    /// <param name="content">All that it holds from now on.</param>
    /// <param name="isLasting">
    /// Whether a power failure leaves the old content or the new one, too, and only the new one once this has returned. Otherwise the file may
    /// be empty then. A slow disk takes up to seconds for it, so this isn't for the main thread.
    /// </param>
    public static void Write(string path, ReadOnlySpan<byte> content, bool isLasting = false)
    {
        var beside = path + ".new";
        try
        {
            File.WriteAllBytes(beside, content);
            if (isLasting)
                Flush(beside);
            Replace(path, beside);
            // Once more for the new name.
            if (isLasting)
                Flush(path);
        }
        finally
        {
            File.Delete(beside);
        }
    }

    private static void Flush(string path)
    {
        using var file = File.OpenHandle(path, access: FileAccess.ReadWrite, share: FileShare.ReadWrite | FileShare.Delete);
        RandomAccess.FlushToDisk(file);
    }

    /// <summary>Windows replaces no file that another program reads, such as a virus scanner. There this tries again for up to 0.2 seconds.</summary>
    private static void Replace(string path, string next)
    {
        for (var start = Stopwatch.GetTimestamp(); ; Thread.Sleep(Pause))
        {
            try
            {
                File.Move(next, path, overwrite: true);
                return;
            }
            catch (Exception error) when (
                OperatingSystem.IsWindows() && error is IOException or UnauthorizedAccessException && Stopwatch.GetElapsedTime(start) < LongestWait)
            {
            }
        }
    }
}

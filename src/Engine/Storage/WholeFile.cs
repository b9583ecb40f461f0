using System.Diagnostics;

namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>Writes files in one step: a reader finds the old content or the new one, never a part of it.</summary>
public static class WholeFile
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(0.2), Pause = TimeSpan.FromMilliseconds(10);

    public static void Write(string path, ReadOnlySpan<byte> content)
    {
        var beside = path + ".new";
        try
        {
            File.WriteAllBytes(beside, content);
            Replace(path, beside);
        }
        finally
        {
            File.Delete(beside);
        }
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

using System.Diagnostics;

namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>
/// A small file that keeps something between two runs of the app. Another program, such as a virus scanner or a backup, may have it to
/// itself for a moment: wait for <see cref="WhenFree"/> before reading. What couldn't be read is never written over.
/// </summary>
public sealed class SavedFile(string path)
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(2), Pause = TimeSpan.FromMilliseconds(50);

    /// <summary>Whether the app knows what is in the file. Otherwise it can't be written.</summary>
    public bool IsKnown { get; private set; }

    /// <summary>Waits until the file can be opened, or two seconds at most. If it is free or missing, there is no wait.</summary>
    public static async Task WhenFree(string path)
    {
        var start = Stopwatch.GetTimestamp();
        while (IsHeld(path) && Stopwatch.GetElapsedTime(start) < LongestWait)
            await Task.Delay(Pause);
    }

    /// <summary>Reads the file. If another program has it to itself, this blocks for up to two seconds, so it is called at the start.</summary>
    /// <inheritdoc cref="Read"/>
    public byte[]? ReadWhenFree()
    {
        Task.Run(() => WhenFree(path)).Wait();
        return Read();
    }

    /// <summary>Null if there is no file.</summary>
    /// <exception cref="IOException">The file can't be opened.</exception>
    /// <exception cref="UnauthorizedAccessException">The app has no right to read it.</exception>
    public byte[]? Read()
    {
        IsKnown = false;
        var content = File.Exists(path) ? File.ReadAllBytes(path) : null;
        IsKnown = true;
        return content;
    }

    /// <inheritdoc cref="WholeFile.Write"/>
    /// <exception cref="IOException">The file can't be written, or holds something that the app hasn't read.</exception>
    public void Write(ReadOnlySpan<byte> content, bool isLasting = false)
    {
        if (!IsKnown && File.Exists(path))
            throw new IOException($"{path} couldn't be read, so it isn't written over.");
        WholeFile.Write(path, content, isLasting);
        IsKnown = true;
    }

    /// <summary>Deletes the file, read or not. If another program has it to itself, it may at least be written over from now on.</summary>
    /// <exception cref="IOException">The file can't be deleted.</exception>
    public void Delete()
    {
        IsKnown = true;
        File.Delete(path);
    }

    /// <summary>Renames a damaged file, and returns its new path.</summary>
    public string PutAside()
    {
        var aside = path + ".damaged";
        File.Move(path, aside, overwrite: true);
        return aside;
    }

    private static bool IsHeld(string path)
    {
        try
        {
            if (File.Exists(path))
                File.OpenRead(path).Dispose();
            return false;
        }
        catch (IOException)
        {
            return true;
        }
        catch (UnauthorizedAccessException)
        {
            // On Windows, another program may be about to delete the file. Elsewhere it belongs to another user, so waiting doesn't help.
            return OperatingSystem.IsWindows();
        }
    }
}

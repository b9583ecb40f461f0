using System.Runtime.InteropServices;

namespace Tavorin.Zorvik.Tests;

/// <summary>Takes a file or a folder from the user who runs the test, as if it belonged to another one, until this is disposed.</summary>
#pragma warning disable CA1416 // Tests with it are skipped on other systems than Linux.
internal sealed class ClosedPath : IDisposable
{
    private const int Nobody = 65534;
    private const UnixFileMode Open = UnixFileMode.GroupRead | UnixFileMode.GroupExecute | UnixFileMode.OtherRead | UnixFileMode.OtherExecute;

    private readonly string path;
    private readonly UnixFileMode before;

    public ClosedPath(string path)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only on Linux, a single thread can give up the rights of root.");
        (this.path, before) = (path, File.GetUnixFileMode(path));
        File.SetUnixFileMode(path, UnixFileMode.None);
        if (!Environment.IsPrivilegedProcess)
            return;
        // Root can open everything. So this thread becomes another user, who can still reach the path.
        for (var around = Path.GetDirectoryName(path)!; (File.GetUnixFileMode(around) & Open) != Open; around = Path.GetDirectoryName(around)!)
            File.SetUnixFileMode(around, File.GetUnixFileMode(around) | Open);
        _ = UseFilesAs(Nobody);
    }

    public void Dispose()
    {
        if (Environment.IsPrivilegedProcess)
            _ = UseFilesAs(user: 0);
        File.SetUnixFileMode(path, before);
    }

    [DllImport("libc", EntryPoint = "setfsuid")]
    private static extern int UseFilesAs(int user);
}

using System.Runtime.InteropServices;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// The console that the app was started from, on Windows. A program with windows has no console of its own there,
/// since selecting text in one would stop it. What the app prints can only be seen in this one.
/// </summary>
public static partial class ParentConsole
{
    private const int Parent = -1;

    /// <summary>Call this before anything is printed. On other systems it does nothing.</summary>
    public static void Borrow()
    {
        if (OperatingSystem.IsWindows())
            AttachConsole(Parent);
    }

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(int process);
}

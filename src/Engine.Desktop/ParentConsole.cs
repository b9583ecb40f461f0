using System.Runtime.InteropServices;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// On Windows a program that opens windows has no console, since a text selected there would stop it. What it prints is seen only where it
/// borrows the console that it was started from.
/// </summary>
public static partial class ParentConsole
{
    private const int Parent = -1;

    /// <summary>Has to be called before anything is printed. Elsewhere there is nothing to do.</summary>
    public static void Borrow()
    {
        if (OperatingSystem.IsWindows())
            AttachConsole(Parent);
    }

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool AttachConsole(int process);
}

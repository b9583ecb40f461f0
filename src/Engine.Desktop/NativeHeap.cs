using System.Runtime.InteropServices;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The memory of native code, such as that of pictures.</summary>
internal static class NativeHeap
{
    private const int MmapThreshold = -3;

    /// <summary>Smaller pieces are needed again at once: for a soft shadow, in each tile and frame.</summary>
    private const int Large = 1 << 20;

    /// <summary>
    /// Has large pieces go back to the system when they are freed. By itself, the C library of most Linux systems learns to keep them.
    /// </summary>
    public static void GiveBack()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            SetOption(MmapThreshold, Large);
        }
        catch (TypeLoadException)
        {
            // Other C libraries have no such option, and don't keep anything.
        }
    }

    [DllImport("libc", EntryPoint = "mallopt")]
    private static extern int SetOption(int option, int value);
}

using System.Runtime.InteropServices;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The memory of native code, such as that of pictures.</summary>
internal static class NativeHeap
{
    private const int TrimThreshold = -1, MmapThreshold = -3;

    /// <summary>Only larger pieces are given back. Smaller ones are soon needed again: a soft shadow needs some in each tile and frame.</summary>
    private const int Large = 1 << 20;

    /// <summary>
    /// Gives large pieces of memory back to the system as soon as they are freed. Otherwise the C library of most Linux systems begins to keep them.
    /// </summary>
    public static void GiveBack()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            SetOption(MmapThreshold, Large);
            SetOption(TrimThreshold, Large);
        }
        catch (TypeLoadException)
        {
            // Other C libraries have no such option, and keep no freed memory.
        }
    }

    [DllImport("libc", EntryPoint = "mallopt")]
    private static extern int SetOption(int option, int value);
}

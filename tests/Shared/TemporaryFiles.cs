using System.Runtime.CompilerServices;

namespace Tavorin.Nimbrel.Tests;

/// <summary>Gives the tests of a project one folder for all their temporary files, and deletes it when they have ended.</summary>
internal static class TemporaryFiles
{
    [ModuleInitializer]
    internal static void Gather()
    {
        var folder = Directory.CreateTempSubdirectory("tests-").FullName;
        Environment.SetEnvironmentVariable(OperatingSystem.IsWindows() ? "TMP" : "TMPDIR", folder);
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Delete(folder);
    }

    private static void Delete(string folder)
    {
        try
        {
            Directory.Delete(folder, recursive: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Another program still has a file open. That is no failure of a test.
        }
    }
}

using System.Runtime.CompilerServices;
using System.Runtime.Loader;
using System.Text;

namespace Tavorin.Nimbrel.Tests;

/// <summary>Gives a test project, or the gallery, one folder for all its temporary files, and deletes it at the end.</summary>
internal static class TemporaryFiles
{
    [ModuleInitializer]
    internal static void Gather()
    {
        var folder = Directory.CreateTempSubdirectory("tests-").FullName;
        Environment.SetEnvironmentVariable(OperatingSystem.IsWindows() ? "TMP" : "TMPDIR", folder);
        // An office's proxy can't reach the servers of the tests.
        foreach (var proxy in (string[])["http_proxy", "HTTP_PROXY", "all_proxy", "ALL_PROXY"])
            Environment.SetEnvironmentVariable(proxy, null);
        // Windows deletes no open files. The databases are closed by another such handler, so this one has to be the last.
        AssemblyLoadContext.Default.Unloading += _ => AppDomain.CurrentDomain.ProcessExit += (_, _) => Delete(folder);
    }

    /// <summary>Reads a file that a program has open for writing, such as a database or a log. On Windows, File.ReadAllText can't do that.</summary>
    public static string ReadOpen(string path, Encoding encoding)
    {
        using var reader = new StreamReader(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite), encoding);
        return reader.ReadToEnd();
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

namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>The folder in which the app keeps its data between two runs. Only the user who runs it can read it.</summary>
public sealed class AppData
{
    private const UnixFileMode UserOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;

    public AppData(string folder)
    {
        Folder = Path.GetFullPath(folder);
        try
        {
            MakeFolder(Folder);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The folder {Folder} cannot be made, so nothing of this run will be remembered: {error.Message}");
        }
        Preferences = new Preferences(Path.Combine(Folder, "preferences.json"));
    }

    public string Folder { get; }

    public Preferences Preferences { get; }

    /// <summary>The app's folder in the platform's usual place, or the folder that an environment variable names: ZORVIK_DATA for "Zorvik".</summary>
    public static AppData Of(string app) =>
        new(Environment.GetEnvironmentVariable($"{app.ToUpperInvariant()}_DATA") is { Length: > 0 } chosen
            ? chosen
            : Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), app));

    /// <summary>Makes a folder that other users of this machine can't read. A folder that exists stays as it is.</summary>
    public static void MakeFolder(string folder)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(folder);
        else
            Directory.CreateDirectory(folder, UserOnly);
    }
}

namespace Tavorin.Nimbrel.Engine.Storage;

/// <summary>The folder in which an app keeps what it must find again at its next start. Only its user can look into it.</summary>
public sealed class AppData
{
    private const UnixFileMode UserOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;

    public AppData(string folder)
    {
        Folder = Path.GetFullPath(folder);
        try
        {
            if (OperatingSystem.IsWindows())
                Directory.CreateDirectory(Folder);
            else
                Directory.CreateDirectory(Folder, UserOnly);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The folder {Folder} cannot be made, so nothing of this run will be remembered: {error.Message}");
        }
        Preferences = new Preferences(Path.Combine(Folder, "preferences.json"));
    }

    public string Folder { get; }

    public Preferences Preferences { get; }

    /// <summary>
    /// The folder of an app where its platform keeps such folders, or wherever the environment variable
    /// named like the app says: ZORVIK_DATA for "Zorvik".
    /// </summary>
    public static AppData Of(string app) =>
        new(Environment.GetEnvironmentVariable($"{app.ToUpperInvariant()}_DATA") is { Length: > 0 } chosen
            ? chosen
            : Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), app));
}

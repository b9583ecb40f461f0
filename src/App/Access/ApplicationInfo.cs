namespace Tavorin.Zorvik.App.Access;

/// <summary>What the gatekeeper says to this app.</summary>
/// <param name="Status">Whether the backend is open.</param>
/// <param name="Message">What to tell the person if it isn't.</param>
/// <param name="BasePath">Where the backend is, if not where the app looks for it.</param>
/// <param name="Flags">Features to switch on and off, by the texts "true" and "false".</param>
public sealed record ApplicationInfo(
    ApplicationInfo.ServerStatus Status, string? Message, string? BasePath, IReadOnlyDictionary<string, string>? Flags)
{
    /// <summary>Who runs the backend; null if that wasn't said.</summary>
    public Host? Host { get; init; }

    public enum ServerStatus
    {
        /// <summary>There was no answer that can be used.</summary>
        Undetermined,
        Ok,
        Maintenance,
        Offline,
    }

    public override string ToString() => $"ApplicationInfo - status: {Status}, message: {Message}, basePath: {BasePath}";
}

using System.Net;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Zorvik.App.Access;

/// <summary>The gatekeeper's answer to this app.</summary>
/// <param name="Status">Whether the backend is open.</param>
/// <param name="Message">A text for the user if the backend isn't open.</param>
/// <param name="BasePath">The backend's address; null if the app knows it already.</param>
/// <param name="Flags">Features to switch on ("true") and off ("false").</param>
public sealed record ApplicationInfo(
    ApplicationInfo.ServerStatus Status, string? Message, string? BasePath, IReadOnlyDictionary<string, string>? Flags)
{
    /// <summary>Who runs the backend; null if the gatekeeper doesn't say.</summary>
    public Host? Host { get; init; }

    /// <summary>Why the gatekeeper gave no usable answer; null if it did.</summary>
    public Exception? Failure { get; init; }

    /// <summary>Whether the server has no certificate that this device trusts.</summary>
    public bool IsUntrusted => Failure is UntrustedServerException;

    /// <summary>Whether nothing at all has answered.</summary>
    public bool IsSilent => Failure is HttpRequestException { StatusCode: null } && !IsUntrusted;

    /// <summary>
    /// Whether the answer sends apps to another address, which they don't follow: the same one with https, or the sign-in page of a Wi-Fi.
    /// </summary>
    public bool IsRedirected => Failure is HttpRequestException { StatusCode: >= HttpStatusCode.MultipleChoices and < HttpStatusCode.BadRequest };

    public enum ServerStatus
    {
        /// <summary>The gatekeeper gave no usable answer.</summary>
        Undetermined,
        Ok,
        Maintenance,
        Offline,

        /// <summary>The file with the status couldn't be fetched; see <see cref="ServerInfo"/>. The gatekeeper never says this.</summary>
        InfoUnreachable,
    }

    public override string ToString() => $"ApplicationInfo - status: {Status}, message: {Message}, basePath: {BasePath}";
}

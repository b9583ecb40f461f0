using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>
/// The fields for the game server and the match. Devices with the
/// same texts here join the same match, if each has another user id.
/// </summary>
internal sealed class MockInputMatch : Component
{
    public const ushort Port = 7777;

    private readonly TextField inputNetAddress = Field($"127.0.0.1:{Port}");
    private readonly TextField inputLobbyID = Field("001");
    private readonly Toggle tglIsPrivate = Switch(on: true);

    public bool IsPrivate => tglIsPrivate.IsOn;

    /// <summary>Host and port of the game server.</summary>
    public (string Host, ushort Port) GetNetAddress()
    {
        var address = MockInputUI.Written(inputNetAddress);
        var colon = address.LastIndexOf(':');
        if (colon < 0)
            return (address, Port);
        return ushort.TryParse(address[(colon + 1)..], CultureInfo.InvariantCulture, out var port)
            ? (address[..colon], port)
            : throw new InvalidOperationException($"“{address}” is no game server. Write its address like {inputNetAddress.Placeholder}.");
    }

    public string GetMatchID() => ToMatchID(inputLobbyID.Text.Trim());

    /// <summary>Makes the id of a match from its last three characters. Any other text gives the default match.</summary>
    public static string ToMatchID(string text) => $"00000000-0000-0000-0000-000000000{(text.Length == 3 ? text : "001")}";

    public static MockInputMatch Make() => Row(spacing: 20, align: Align.Centre).Add(new MockInputMatch());

    protected override void Created() => Object.With(
        Named("Game server", inputNetAddress, 190),
        Named("Match", inputLobbyID, 80),
        Row(spacing: 8, align: Align.Centre).With(Label(TextStyle.Note, "Private").OnOneLine(), tglIsPrivate));

    private static SceneObject Named(string name, TextField field, float width) =>
        Row(spacing: 8, align: Align.Centre).With(Label(TextStyle.Note, name).OnOneLine(), field.Width(width));
}

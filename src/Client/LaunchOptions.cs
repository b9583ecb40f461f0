using System.Globalization;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Client;

/// <summary>What the command line asks for. Without options the app simply starts.</summary>
/// <param name="Frames">Ends after that many frames; 0 runs on.</param>
/// <param name="Picture">Where the last frame is written.</param>
/// <param name="Measure">Prints what the app costs the machine, and ends.</param>
/// <param name="Develop">Opens the tools for developers in place of the players' way in.</param>
/// <param name="Flags">Asks at the start what to switch on. Only builds for developers do.</param>
/// <param name="Server">Whose backend the app uses; null for its own.</param>
/// <param name="Content">Where the lists of catalogs are; null for where the server has them.</param>
/// <param name="Link">What to open, also in an app that runs already.</param>
internal sealed record LaunchOptions(
    int Frames = 0, string? Picture = null, bool Measure = false, bool Develop = false, bool Flags = false,
    string? Server = null, string? Content = null, string? Link = null)
{
    public const string Help = """
        --frames N          ends after N frames
        --picture FILE.png  writes the last of these frames as a picture
        --measure           prints the processor time at rest and per frame, and ends
        --develop           opens the tools for developers, such as any game with whoever is typed in
        --flags             asks at the start which features are on, in a debug build
        --link LINK         opens a place in the app, such as app/store, or what somebody has shared; also in the app that runs already
        --server ADDRESS    plays on a server, such as http://192.168.1.5:8080; so does the environment variable ZORVIK_SERVER
        --content PLACE     finds more decks, tables and avatars in this folder, or at this address
        """;

    /// <summary>Whether nobody has to look at the window.</summary>
    public bool Unattended => Frames > 0 || Measure;

    /// <summary>Where the list of catalogs for this machine is; null if there is none.</summary>
    public string? Catalogs => (Content ?? (Server is null ? null : $"{Server.TrimEnd('/')}/content")) is { } place
        ? MainRemoteContentCatalogPaths.In(place).GetForCurrentPlatform()
        : null;

    public static LaunchOptions? Read(string[] words)
    {
        var server = Environment.GetEnvironmentVariable("ZORVIK_SERVER");
        var options = new LaunchOptions(Server: string.IsNullOrEmpty(server) ? null : server);
        for (var i = 0; i < words.Length; i++)
        {
            var value = i + 1 < words.Length ? words[i + 1] : "";
            switch (words[i])
            {
                case "--measure":
                    options = options with { Measure = true };
                    break;
                case "--develop":
                    options = options with { Develop = true };
                    break;
                case "--flags":
                    options = options with { Flags = true };
                    break;
                case "--frames" when int.TryParse(value, CultureInfo.InvariantCulture, out var frames) && frames > 0:
                    options = options with { Frames = frames };
                    i++;
                    break;
                case "--server":
                    options = options with { Server = value };
                    i++;
                    break;
                case "--link" when value.Length > 0:
                    options = options with { Link = value };
                    i++;
                    break;
                case "--content" when value.Length > 0:
                    options = options with { Content = value };
                    i++;
                    break;
                case "--picture" when value.Length > 0:
                    options = options with { Picture = value };
                    i++;
                    break;
                default:
                    return null;
            }
        }
        if (options.Server is { } address && !AppManager.IsWebAddress(address, out _))
            return null;
        return options is { Picture: not null, Frames: 0 } ? options with { Frames = 1 } : options;
    }
}

using System.Globalization;
using System.Numerics;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Client;

/// <summary>What the command line asks for. Without options the app simply starts.</summary>
/// <param name="Frames">Ends after that many frames; 0 runs on.</param>
/// <param name="Picture">Where the last frame is written.</param>
/// <param name="Measure">Prints what the app costs the machine, and ends.</param>
/// <param name="Size">How large the window is; null for 1280 x 720.</param>
/// <param name="Develop">Opens the tools for developers in place of the players' way in.</param>
/// <param name="Flags">Asks at the start what to switch on. Only builds for developers do.</param>
/// <param name="Server">Whose backend the app uses; null for its own.</param>
/// <param name="Content">Where the lists of catalogs are; null for where the server has them.</param>
/// <param name="Link">What to open, also in an app that runs already.</param>
internal sealed record LaunchOptions(
    int Frames = 0, string? Picture = null, bool Measure = false, Vector2? Size = null, bool Develop = false, bool Flags = false,
    string? Server = null, string? Content = null, string? Link = null)
{
    public const string Help = """
        --frames N          ends after N frames
        --picture FILE.png  writes the last of these frames as a picture
        --measure           prints the memory, and the processor time at rest and per frame, and ends
        --size 2560x1440    opens a window of that size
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
        LaunchOptions? options = new(Server: string.IsNullOrEmpty(server) ? null : server);
        for (var i = 0; i < words.Length && options is not null; i++)
        {
            options = words[i] switch
            {
                "--measure" => options with { Measure = true },
                "--develop" => options with { Develop = true },
                "--flags" => options with { Flags = true },
                var name => ++i < words.Length ? options.With(name, words[i]) : null,
            };
        }
        if (options?.Server is { } address && !AppManager.IsWebAddress(address, out _))
            return null;
        return options is { Picture: not null, Frames: 0 } ? options with { Frames = 1 } : options;
    }

    private LaunchOptions? With(string name, string value) => name switch
    {
        "--frames" when int.TryParse(value, CultureInfo.InvariantCulture, out var frames) && frames > 0 => this with { Frames = frames },
        "--server" => this with { Server = value },
        "--link" when value.Length > 0 => this with { Link = value },
        "--size" when DesktopWindow.ReadSize(value) is { } size => this with { Size = size },
        "--content" when value.Length > 0 => this with { Content = value },
        "--picture" when value.Length > 0 => this with { Picture = value },
        _ => null,
    };
}

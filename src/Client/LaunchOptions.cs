using System.Globalization;
using System.Numerics;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Client;

/// <summary>The options of the command line. Without any, the app simply starts.</summary>
/// <param name="Frames">The number of frames after which the app ends; 0 if it runs on.</param>
/// <param name="Picture">The file for a picture of the last frame.</param>
/// <param name="Measure">Whether to print what the app costs the machine, and then end.</param>
/// <param name="Size">The size of the window; null for 1280 x 720.</param>
/// <param name="Develop">Whether to open the tools for developers, in place of the players' app.</param>
/// <param name="TestCamera">Whether a made-up camera takes the place of the machine's own.</param>
/// <param name="Flags">Whether to ask at the start which features are on. Only builds for developers do.</param>
/// <param name="Server">The address of the server that the app uses; null for the backend within the app.</param>
/// <param name="Content">Where the lists of catalogs are; null for those of the server.</param>
/// <param name="Link">The link to open, also in an app that runs already.</param>
internal sealed record LaunchOptions(
    int Frames = 0, string? Picture = null, bool Measure = false, Vector2? Size = null, bool Develop = false, bool TestCamera = false,
    bool Flags = false, string? Server = null, string? Content = null, string? Link = null)
{
    public const string Help = """
        --frames N          ends after N frames
        --picture FILE.png  writes the last of these frames as a picture
        --measure           prints the memory, and the processor time at rest and per frame, and ends
        --size 2560x1440    opens a window of that size
        --develop           opens the tools for developers, such as any game with players of your choice
        --test-camera       has a made-up camera that sees a ball, for trying pictures on a machine without one
        --flags             asks at the start which features are on, in a debug build
        --link LINK         opens a page of the app, such as app/store, or an address that a friend has shared; also in an app that runs already
        --server ADDRESS    plays on a server, such as http://192.168.1.5:8080; so does the environment variable ZORVIK_SERVER
        --content PLACE     finds more decks, tables and avatars in this folder, or at this address
        """;

    /// <summary>Whether the app runs by itself, so that it needs no visible window.</summary>
    public bool Unattended => Frames > 0 || Measure;

    /// <summary>Where the list of catalogs for this machine is; null if there is none.</summary>
    public string? Catalogs => (Content ?? (Server is null ? null : $"{Server.TrimEnd('/')}/content")) is { } place
        ? MainRemoteContentCatalogPaths.In(place).GetForCurrentPlatform()
        : null;

    /// <param name="words">The command line.</param>
    /// <param name="advice">What to tell the user if it can't be followed. The result is null then.</param>
    public static LaunchOptions? Read(string[] words, out string advice)
    {
        advice = Help;
        var server = Environment.GetEnvironmentVariable("ZORVIK_SERVER");
        LaunchOptions? options = new(Server: string.IsNullOrEmpty(server) ? null : server);
        for (var i = 0; i < words.Length && options is not null; i++)
        {
            options = words[i] switch
            {
                "--measure" => options with { Measure = true },
                "--develop" => options with { Develop = true },
                "--test-camera" => options with { TestCamera = true },
                "--flags" => options with { Flags = true },
                var name => ++i < words.Length ? options.With(name, words[i]) : null,
            };
        }
        if (options?.Server is { } address && !Web.IsAddress(address, out _))
        {
            advice = $"The server's address has to be like http://192.168.1.5:8080 or https://cards.example.org, and not \"{address}\".";
            return null;
        }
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

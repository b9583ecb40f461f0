using System.Collections.Immutable;
using System.Globalization;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Trial;

internal sealed record TrialOptions(int Seed = 1, int Games = 1, bool Capped = false, bool Record = false, bool Summary = false)
{
    /// <summary>Whether each player has a device of its own.</summary>
    public bool Online { get; private init; }

    /// <summary>The part of the datagrams that get lost, from 0 to 1, and how many milliseconds late the others are.</summary>
    public double Loss { get; private init; }

    public int Delay { get; private init; }

    /// <summary>Whether the players think before they move.</summary>
    public bool Thinks { get; init; }

    /// <summary>For a process with players: their server's port, and the number of their first game.</summary>
    public ushort Port { get; private init; }

    public int First { get; init; }

    /// <summary>The name of the computer players that play; empty for those that play to win.</summary>
    public string Players { get; private init; } = "";

    /// <summary>Whether the hands are those that the game has for trying something out.</summary>
    public bool DealsTestCards { get; private init; }

    /// <summary>The rules of the game as a host would choose them.</summary>
    public ImmutableArray<GameRuleSetting> Rules { get; private init; } = [];

    /// <summary>The random numbers for the computer player on a seat, the same on every device.</summary>
    public Random RandomOf(int seat) => new((Seed * 31) + seat);

    /// <summary>The options that the players' process needs, as words on its command line.</summary>
    public IEnumerable<string> ToWords()
    {
        var words = string.Create(
            CultureInfo.InvariantCulture, $"--seed {Seed} --games {Games} --first {First} --loss {Loss} --delay {Delay}");
        return words.Split(' ')
            .Concat(Capped ? ["--capped"] : [])
            .Concat(Thinks ? ["--thinks"] : [])
            .Concat(Rules.SelectMany(rule => new[] { "--rule", $"{rule.SettingKey}={rule.SettingValue}" }));
    }

    /// <summary>Null if the words are no valid options.</summary>
    public static TrialOptions? Parse(string[] words)
    {
        var options = new TrialOptions();
        while (words is [var word, .. var rest])
        {
            var next = options.With(word);
            if (next is null && rest is [var value, ..])
                (next, rest) = (options.With(word, value), rest[1..]);
            if (next is null)
                return null;
            (options, words) = (next, rest);
        }
        // Devices have only the players that play to win.
        return options.Online && options.Players.Length > 0 ? null : options;
    }

    private TrialOptions? With(string word) => word switch
    {
        "--test" => this with { DealsTestCards = true },
        "--online" => this with { Online = true },
        "--thinks" => this with { Thinks = true },
        "--capped" => this with { Capped = true },
        "--quick" => this with { Capped = true, Rules = Rules.Add(new(GameRules.QuickGames, "true")) },
        "--record" => this with { Record = true },
        "--summary" => this with { Summary = true },
        _ => null,
    };

    private TrialOptions? With(string word, string value) => word switch
    {
        "--seed" when int.TryParse(value, out var seed) => this with { Seed = seed },
        "--games" when int.TryParse(value, out var games) && games > 0 => this with { Games = games },
        "--cards" when int.TryParse(value, out var cards) && cards > 0 =>
            this with { Rules = Rules.Add(new(SolitaireRuleConfig.CardsToFlip, value)) },
        "--rule" when value.Split('=', 2) is [var key, var choice] => this with { Rules = Rules.Add(new(key, choice)) },
        "--players" => this with { Players = value },
        "--loss" when double.TryParse(value, CultureInfo.InvariantCulture, out var loss) && loss is >= 0 and < 1 => this with { Loss = loss },
        "--delay" when int.TryParse(value, out var delay) && delay >= 0 => this with { Delay = delay },
        "--port" when ushort.TryParse(value, out var port) => this with { Port = port },
        "--first" when int.TryParse(value, out var first) => this with { First = first },
        _ => null,
    };
}

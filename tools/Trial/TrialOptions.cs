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
    public static TrialOptions? Parse(ReadOnlySpan<string> words)
    {
        var options = new TrialOptions();
        while (words is [var word, .. var rest])
        {
            switch (word)
            {
                case "--seed" when rest is [var value, ..] && int.TryParse(value, out var seed):
                    options = options with { Seed = seed };
                    rest = rest[1..];
                    break;
                case "--games" when rest is [var value, ..] && int.TryParse(value, out var games) && games > 0:
                    options = options with { Games = games };
                    rest = rest[1..];
                    break;
                case "--cards" when rest is [var value, ..] && int.TryParse(value, out var cards) && cards > 0:
                    options = options with { Rules = options.Rules.Add(new GameRuleSetting(SolitaireRuleConfig.CardsToFlip, value)) };
                    rest = rest[1..];
                    break;
                case "--rule" when rest is [var value, ..] && value.Split('=', 2) is [var key, var choice]:
                    options = options with { Rules = options.Rules.Add(new GameRuleSetting(key, choice)) };
                    rest = rest[1..];
                    break;
                case "--players" when rest is [var kind, ..]:
                    options = options with { Players = kind };
                    rest = rest[1..];
                    break;
                case "--loss" when rest is [var value, ..] && double.TryParse(value, CultureInfo.InvariantCulture, out var loss)
                    && loss is >= 0 and < 1:
                    options = options with { Loss = loss };
                    rest = rest[1..];
                    break;
                case "--delay" when rest is [var value, ..] && int.TryParse(value, out var delay) && delay >= 0:
                    options = options with { Delay = delay };
                    rest = rest[1..];
                    break;
                case "--port" when rest is [var value, ..] && ushort.TryParse(value, out var port):
                    options = options with { Port = port };
                    rest = rest[1..];
                    break;
                case "--first" when rest is [var value, ..] && int.TryParse(value, out var first):
                    options = options with { First = first };
                    rest = rest[1..];
                    break;
                case "--test":
                    options = options with { DealsTestCards = true };
                    break;
                case "--online":
                    options = options with { Online = true };
                    break;
                case "--thinks":
                    options = options with { Thinks = true };
                    break;
                case "--capped":
                    options = options with { Capped = true };
                    break;
                case "--quick":
                    options = options with { Capped = true, Rules = options.Rules.Add(new GameRuleSetting(GameRules.QuickGames, "true")) };
                    break;
                case "--record":
                    options = options with { Record = true };
                    break;
                case "--summary":
                    options = options with { Summary = true };
                    break;
                default:
                    return null;
            }
            words = rest;
        }
        // Devices have only the players that play to win.
        return options.Online && options.Players.Length > 0 ? null : options;
    }
}

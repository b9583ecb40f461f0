using System.Collections.Immutable;
using Tavorin.Nimbrel.Collections;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game;

/// <summary>The games that can be played.</summary>
public static class Games
{
    public static readonly ImmutableArray<GameDefinition> All =
    [
        new SpadesDefinition(),
        new HeartsDefinition(),
        new EuchreDefinition(),
        new GinRummyDefinition(),
        new SolitaireDefinition(),
    ];

    /// <summary>The rules that a host can choose, by game code. A game without such rules has no entry.</summary>
    public static readonly GameRuleSettingsContainer RuleSettings = new(
    [
        .. All.Where(game => game.Rules.Count > 0)
            .Select(game => new SerializableKeyValue<IReadOnlyList<GameRuleSettingOptions>> { Key = game.Code, Value = game.Rules }),
    ]);

    public static GameDefinition Of(GameMode mode) => All.FirstOrDefault(game => game.Mode == mode)
        ?? throw new ArgumentOutOfRangeException(nameof(mode), mode, "No such game is played.");
}

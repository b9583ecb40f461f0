using System.Collections.Immutable;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Table.Euchre;
using Tavorin.Zorvik.Table.GinRummy;
using Tavorin.Zorvik.Table.Hearts;
using Tavorin.Zorvik.Table.Solitaire;
using Tavorin.Zorvik.Table.Spades;

namespace Tavorin.Zorvik.Table;

/// <summary>All games with their tables, in the order in which users see them.</summary>
public static class Tables
{
    public static readonly ImmutableArray<TableDefinition> All =
    [
        new TableDefinition<SpadesData>(
            new SpadesDefinition(),
            game => new SpadesView(game),
            new("#2B5C92", "#18304F", "AS KS QS TS 7S AH KD")),
        new TableDefinition<HeartsData>(
            new HeartsDefinition(),
            game => new HeartsView(game),
            new("#B23A55", "#5C1830", "QS AH KH TH 7H 4H 2H")),
        new TableDefinition<EuchreData>(
            new EuchreDefinition(),
            game => new EuchreView(game),
            new("#1F8079", "#0F4046", "JC JS AC KC QC TC 9C")),
        new TableDefinition<GinRummyData>(
            new GinRummyDefinition(),
            game => new GinRummyView(game),
            new("#AA661A", "#573009", "JD QD KD 9C 9H 9S AS")),
        new TableDefinition<SolitaireData>(
            new SolitaireDefinition(),
            game => new SolitaireView(game),
            new("#6C4AB6", "#35205F", "KS QH JC TD 9S 8H 7C")),
    ];

    /// <summary>The table of a game by its code in the backend. Null if the game is newer than this app.</summary>
    public static TableDefinition? Find(string? code) => All.FirstOrDefault(table => table.Game.Code == code);

    /// <summary>The table of a game. Solitaire is the default.</summary>
    public static TableDefinition Of(GameMode mode) =>
        All.FirstOrDefault(table => table.Game.Mode == (mode == GameMode.DEFAULT ? GameMode.Solitaire : mode))
        ?? throw new ArgumentOutOfRangeException(nameof(mode), mode, "No such game is played.");
}

/*
 * Builds a panel once in Created and refills it with each call of SetRankingChanges, which matches
 * entries to players by user ID. The local player's line comes from SetMyRanking; a row below
 * holds one column per player, whose labels are collected in a list while the row is built.
 * Created has to run first, as that list is empty until then. The panel is active only while one
 * of its parts is.
 */
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// The changes of the rankings after a game: the local player's rating and place, and the other players' ratings.
/// It stands apart from the result, whose winners may be others.
/// </summary>
public sealed class RankingTextUI(TablePlayers players) : Component
{
    private const string Labels = "view.maingame.scoreboard.";

    /// <summary>
    /// Also taken off the heading's width: 20 + (116 - 20) = 116, the full ScoreLine.HeadWidth from
    /// the panel's edge.
    /// </summary>
    private const float Margin = 20;

    /// <summary>
    /// Ordered by place, since SetMyRanking uses the rank less one as the index.
    /// </summary>
    private static readonly (string Key, Color Color)[] Medals =
    [
        (Labels + "first_place", "#F2C14E"), (Labels + "second_place", "#C9D3DC"), (Labels + "third_place", "#DA9B70"),
    ];

    private readonly List<LblRankingPoints> rankingPointsTexts = [];
    private readonly Label place = Label(TextStyle.Strong).OnOneLine();
    private readonly IconPicture trophy = Icon(Icons.Trophy, size: 24);
    private readonly SceneObject everybody = Row(spacing: 8).GrowWidth();
    private readonly LblRankingPoints mine = LabelOf(players, players.Local, TextStyle.Strong);

    /// <summary>Shows the changes of the rankings. Null if there are none. Guests have no ranking.</summary>
    public void SetRankingChanges(IReadOnlyList<RankingData>? changes)
    {
        foreach (var label in rankingPointsTexts)
        {
            var change = changes?.FirstOrDefault(entry => entry.UserId == label.UserID);
            // A missing entry, a hidden rating and a guest all count as 0 points.
            label.SetRankingPoints(change is { ShowRating: true } && !players.IsGuest(label.PlayerID) ? change.RatingDelta : 0);
            // A name without points would look like a mistake.
            label.Object.Parent!.Active = label.Object.Active;
        }
        // The local player's own column doesn't count here, because the line above already tells
        // that change.
        everybody.ShownIf(rankingPointsTexts.Exists(label => label.PlayerID != players.Local && label.Object.Active));
        SetMyRanking(players.IsGuest(players.Local) ? null : changes?.FirstOrDefault(entry => entry.UserId == players.UserIdOf(players.Local)));
        Object.Active = mine.Object.Active || place.Object.Active || everybody.Active;
    }

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 8, Padding = new Insets(Margin, 14) });
        Object.Add(new Box { Fill = Color.Black.Fade(0.2f), Radius = 14 });
        Object.With(
            Row(spacing: 8).GrowWidth().With(mine, Space(), trophy, place),
            // The columns lie below those of the score sheet.
            everybody.With(Label(TextStyle.Small, Labels + "label.rankings").OnOneLine().Width(ScoreLine.HeadWidth - Margin).Object).With(
                players.LocalFirst.Select(player =>
                {
                    var points = LabelOf(players, player, TextStyle.Small);
                    // Filled while the row's columns are enumerated, so a second enumeration would
                    // add each player's label again.
                    rankingPointsTexts.Add(points);
                    var name = Label(TextStyle.Small).OnOneLine();
                    name.Text = players.MarkedName(player);
                    return Column(spacing: 0, align: Align.Upper).ShareWidth().With(name, points);
                })));
        // Has to follow the building of the row, or the loop would find no labels to reset.
        SetRankingChanges(null);
    }

    /// <summary>
    /// Static, because the initialiser of a field calls it too.
    /// </summary>
    private static LblRankingPoints LabelOf(TablePlayers players, uint player, TextStyle style)
    {
        var label = Label(style).OnOneLine().Object.Add(new LblRankingPoints());
        label.Init(player, 0, players.UserIdOf(player));
        return label;
    }

    private void SetMyRanking(RankingData? ranking)
    {
        mine.SetRankingPointsLong(ranking is { ShowRating: true } ? ranking.RatingDelta : 0);
        // A loss isn't shown in gold.
        mine.Object.Get<Label>()!.Color = ranking is { RatingDelta: < 0 } ? Theme.TextQuiet : Theme.Accent;
        // Place and rating are independent: a rank can appear without points. A negative rank, or
        // no entry, hides the place.
        place.ShownIf(ranking is { NewRank: >= 0 });
        trophy.ShownIf(ranking is { NewRank: >= 1 and <= 3 });
        if (ranking is not { NewRank: >= 0 })
            return;
        if (ranking.NewRank is >= 1 and <= 3)
        {
            // Rank 2 takes Medals[1], the second place; ranks 0 and 4 go to the numbered text
            // below, without a trophy.
            var (key, color) = Medals[ranking.NewRank - 1];
            place.Text = key.Localise();
            trophy.Color = color;
            // The trophy has the medal's colour in any case, the words only if the rank has
            // changed.
            place.Color = ranking.RankDelta != 0 ? color : Theme.Text;
        }
        else
        {
            place.Text = (Labels + "nth_place").LocaliseAndFormat(ranking.NewRank);
            place.Color = Theme.Text;
        }
    }
}

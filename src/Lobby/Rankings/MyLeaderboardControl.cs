using SkiaSharp;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>
/// The board of one game, with the game's colours and suit at the top. It shows the best players and, if the user has played the game, the user
/// and those friends who rank below.
/// </summary>
/// <param name="isFriend">Tells whether a player is a friend, whose status is shown.</param>
public sealed class MyLeaderboardControl(Func<long, bool> isFriend) : Component, IDataView<MyLeaderBoardDTO>
{
    /// <summary>Four boards fit beside each other.</summary>
    private const float Width = 284;

    private readonly SceneObject head = Bar(padding: new Insets(16, 0)).GrowWidth().Height(68);
    private readonly Label game = Plain(TextStyle.Title).GrowWidth();
    private readonly Label season = Plain(TextStyle.Note with { Color = Color.White.Fade(0.85f) }).GrowWidth();
    private readonly Sprite suit = new();
    private readonly GameScoreControl own = GameScoreControl.Make(isFriend, isOwn: true);
    private readonly SceneObject lines = Column(spacing: 4).GrowWidth();
    private readonly Label empty = Label(TextStyle.Small, "view.rankings.empty").GrowWidth();

    public static MyLeaderboardControl Make(Func<long, bool> isFriend) =>
        Panel(padding: 16, spacing: 12).Width(Width).Add(new MyLeaderboardControl(isFriend));

    public void SetData(MyLeaderBoardDTO data)
    {
        game.SetPlain(data.Game?.Title ?? "");
        season.SetPlain(data.SeasonName ?? "");
        season.ShownIf(data.SeasonName is not null);
        if (Tables.Find(data.Game?.GameCode)?.Look is { } look)
        {
            head.Get<Box>()!.Fill = Fill.Rightward(look.Bottom, look.Top);
            suit.Artwork = Artworks.Of(look.Right.Suit, new SKColor(255, 255, 255, 110));
        }
        own.ShownIf(data.MyScore is not null);
        if (data.MyScore is { } score)
            own.SetData(score);
        // If no player has a place, the backend sends the user's own line, which stands above already.
        var best = (data.Scores ?? []).FindAll(player => player is { Ranking: >= 0 });
        empty.ShownIf(best.Count == 0);
        lines.DestroyChildren();
        foreach (var line in RankingLines.Of(best, data.FriendScores ?? []))
        {
            if (line.FollowsGap)
                lines.With(Row(padding: new Insets(12, 6)).GrowWidth().With(Divider()));
            var row = GameScoreControl.Make(isFriend);
            row.SetData(line.Score);
            lines.With(row);
        }
    }

    protected override void Created() => Object.With(
        head.With(Column(spacing: 0).GrowWidth().With(game, season), new SceneObject("suit") { Size = new(44) }.Add(suit)),
        own,
        empty,
        Scroll(lines).GrowWidth());
}

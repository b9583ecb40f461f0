using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A player's line on a board. The first three places have a cup, in gold, silver and bronze.</summary>
/// <param name="isFriend">Tells whether a player is a friend, whose status is shown.</param>
/// <param name="isOwn">Whether it is the signed-in user's own line above the others.</param>
public sealed class GameScoreControl(Func<long, bool> isFriend, bool isOwn) : Component, IDataView<GameRatingDTO>
{
    private static readonly (Color Text, Color Ground)[] Medals =
        [(Theme.Accent, Theme.Accent.Fade(0.16f)), ("#D5DEE8", Color.White.Fade(0.12f)), ("#E0A070", Color.Parse("#E0A070").Fade(0.14f))];

    private const float PlaceWidth = 34, PictureSize = 36, Spacing = 10;

    private readonly Box ground = new() { Radius = 12 };
    private readonly Label ranking = Plain(TextStyle.Strong);
    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make(PictureSize);
    private readonly Label name = Plain(TextStyle.Strong).GrowWidth();
    private readonly IconPicture cup = Icon(Icons.Trophy, size: 14);
    private readonly Label score = Plain(TextStyle.Note with { Color = Color.White });

    public static GameScoreControl Make(Func<long, bool> isFriend, bool isOwn = false) =>
        Row(Spacing, new Insets(12, 6)).GrowWidth().Add(new GameScoreControl(isFriend, isOwn));

    public void SetData(GameRatingDTO data)
    {
        var user = new UserProfilePublicData(data.UserProfilePublic!);
        picture.SetData(user);
        picture.ShowUserStatus = isFriend(user.UserId);
        name.SetPlain(user.DisplayName ?? "");
        ranking.SetPlain(data.Ranking < 0 ? "" : data.Ranking.ToText() + ".");
        // A place with more than three digits takes the room of the picture, so the names stay below each other.
        var isLong = data.Ranking > 999;
        picture.ShownIf(!isLong);
        ranking.Object.GetOrAdd<LayoutItem>().MinWidth = isLong ? PlaceWidth + Spacing + PictureSize : PlaceWidth;
        score.SetPlain(data.ShowRating ? data.Rating.ToText() : "-");
        var hasMedal = data.Ranking is >= 1 and <= 3;
        cup.ShownIf(hasMedal);
        var (text, back) = hasMedal ? Medals[data.Ranking - 1] : (Theme.Text, isOwn ? Theme.Panel : Color.Clear);
        ranking.Color = name.Color = cup.Color = text;
        score.Color = hasMedal ? text : Theme.TextQuiet;
        ground.Fill = back;
    }

    protected override void Created()
    {
        Object.Add(ground);
        // A long name needs the whole width.
        Object.With(ranking, picture, Column(spacing: 0).GrowWidth().With(name, Row(spacing: 6).With(cup, score)));
    }
}

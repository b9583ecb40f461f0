using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>The games to choose from, in the order in which they are given.</summary>
public sealed partial class GameCatalogView : LobbyPage, IDataView<GameCatalogView.Data>, ITestCases, ISizeChanged
{
    private const float Spacing = 16;

    /// <summary>The least width of the page, for its heading and the notice beside it.</summary>
    private const float LeastWidth = 1184;

    private const float NoticeWidth = 680;

    private readonly SceneObject page = Column(spacing: 24);

    private readonly Rows<GameCard.Data, GameCard> cards;
    private readonly Label notice = Label(TextStyle.Small).ShareWidth();
    private readonly SceneObject noticeBar = Bar().Width(NoticeWidth);

    public GameCatalogView() => cards = Rows<GameCard.Data, GameCard>.Make(
        card => card.Game.GameCode, () => GameCard.Make(PlayGame, ShowGameInfo), place: Row(Spacing).At(Align.UpperLeft));

    public override string DisplayName => "Games";

    /// <summary>Chosen with the game that the user wants to play.</summary>
    public Choice<GamesData> PlayGame { get; } = new();

    public Choice<GamesData> ShowGameInfo { get; } = new();

    /// <summary>Leaves the chosen server, which can't be reached.</summary>
    public Button LeaveServer { get; } = Button("btn.leave_server");

    /// <summary>The cards of the games. The guided tour points at their buttons.</summary>
    public IReadOnlyList<GameCard> Cards => cards.All;

    /// <summary>Shows the games. Cards that are there already stay, so that a press on them isn't lost.</summary>
    public void SetData(Data data)
    {
        cards.Show(data.Games.Select(game => new GameCard.Data(data.UserId, game)));
        noticeBar.ShownIf(data.Notice is not null);
        notice.SetPlain(data.Notice ?? "");
        LeaveServer.ShownIf(data.HasChosenServer);
        ((ISizeChanged)this).SizeChanged();
    }

    /// <summary>
    /// Makes the cards smaller if the window is too narrow for all of them. In a wide one, they stand in the middle with their heading.
    /// </summary>
    void ISizeChanged.SizeChanged()
    {
        var (room, wanted) = (Object.Width - (2 * LandingView.Margin), (Cards.Count * (GamePoster.Size.X + Spacing)) - Spacing);
        cards.Object.Scale = new(MathF.Min(1, room / wanted));
        page.SizeDelta = new(MathF.Min(0, MathF.Max(wanted, LeastWidth) - room), 0);
    }

    protected override SceneObject BuildPage() => Layer().With(page.Filling().With(
        Row().GrowWidth().With(
            Column(spacing: 2).With(
                Label(TextStyle.Page, "view.games.title").OnOneLine(),
                Label(TextStyle.Small, "view.games.subtitle").OnOneLine()),
            Space(),
            noticeBar.With(Icon(Icons.Warning, Theme.Accent), notice, LeaveServer)),
        Layer().GrowWidth().GrowHeight().With(cards)));

    /// <param name="UserId">The user whose favourites are shown; below 0 if no user is signed in.</param>
    /// <param name="Games">The games in the backend's order.</param>
    /// <param name="Notice">A localised notice beside the title; null for none.</param>
    /// <param name="HasChosenServer">Whether the user can leave the server that the notice is about.</param>
    public sealed record Data(long UserId, IReadOnlyList<GamesData> Games, string? Notice = null, bool HasChosenServer = false);
}

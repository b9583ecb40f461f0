using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A window about one game, with the game's poster at the left.</summary>
public abstract class GameWindow : ModalScreen
{
    private const float PosterMargin = 16;

    /// <summary>The least height of the poster, which grows with the window.</summary>
    private const float PosterHeight = 256;

    private readonly Button close = Button(Icons.Close);
    private readonly SceneObject poster = Row().Width(GamePoster.Size.X).GrowHeight();

    /// <summary>The place for the title, beside the button that closes the window.</summary>
    protected SceneObject Heading { get; } = Column(spacing: 0).GrowWidth();

    protected sealed override Button WayOut => close;

    /// <summary>The width of the window.</summary>
    protected virtual float Width => 1216;

    /// <summary>Builds the parts below the heading.</summary>
    protected abstract IEnumerable<SceneObject> BuildContent();

    protected void ShowPoster(GamesData game)
    {
        poster.DestroyChildren();
        if (game.FindTable() is { } table)
            poster.With(GamePoster.MakeWithWords(table.Look, $"game.{game.GameCode}.body").GrowHeight());
    }

    protected sealed override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        poster.GetOrAdd<LayoutItem>().PreferredHeight = PosterHeight;
        return Window(Width, PosterMargin).With(Row(spacing: Padding - PosterMargin, align: Align.UpperLeft).GrowWidth().GrowHeight().With(
            poster,
            Column(spacing: 16, padding: Padding - PosterMargin).GrowWidth().GrowHeight().With(
                Row(align: Align.UpperLeft).GrowWidth().With(Heading, close)).With(BuildContent())));
    }
}

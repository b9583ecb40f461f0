using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A window about one game. The poster by which it was chosen stands at the left.</summary>
public abstract class GameWindow : ModalScreen
{
    private const float PosterMargin = 16;

    /// <summary>A short window is as high as this, and a longer one has a longer poster.</summary>
    private const float PosterHeight = 256;

    private readonly Button close = Button(Icons.Close);
    private readonly SceneObject poster = Row().Width(GamePoster.Size.X).GrowHeight();

    /// <summary>Beside the way out.</summary>
    protected SceneObject Heading { get; } = Column(spacing: 0).GrowWidth();

    protected sealed override Button WayOut => close;

    /// <summary>Of the whole window.</summary>
    protected virtual float Width => 1216;

    /// <summary>What there is below the heading.</summary>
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

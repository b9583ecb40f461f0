using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>What stands above every page of the lobby: where one is, and the way back.</summary>
public sealed class LandingView : Screen, IHeader
{
    /// <summary>Below this begins the page.</summary>
    public const float HeaderHeight = 92;

    /// <summary>To the left and to the right of every page.</summary>
    public const float Margin = 48;

    private readonly SharedButton back = new(Button(Icons.Back, ButtonStyle.Plain));
    private readonly SharedButton close = new(Button(Icons.Close, ButtonStyle.Plain));
    private readonly Label title = Label(TextStyle.Page).OnOneLine();
    private readonly Label subtitle = Label(TextStyle.Small).OnOneLine();
    private UiItemBase subtitleItem = null!;

    public override string DisplayName => "Landing";

    public void Expand() => subtitleItem.SetVisibility(false);

    public void Collapse()
    {
    }

    public Task Collapse(CancellationToken ct) => Task.CompletedTask;

    public Task ShowSubtitle(string subTitle, CancellationToken ct)
    {
        subtitle.Text = subTitle;
        return subtitleItem.Show(ct);
    }

    public Task HideSubtitle(CancellationToken ct) => subtitleItem.Hide(ct);

    public Task SelectBack(CancellationToken ct) => back.Select(ct);

    public Task SelectClose(CancellationToken ct) => close.Select(ct);

    public async Task SetNewTitle(string title, CancellationToken ct)
    {
        if (this.title.Text.Length > 0)
            await this.title.FadeTo(0, 0.15).AwaitCompletion(ct);
        this.title.Text = title;
        await this.title.FadeTo(1, 0.15).AwaitCompletion(ct);
    }

    public void ShowStoreWallet()
    {
    }

    public void HideStoreWallet()
    {
    }

    protected override SceneObject Build()
    {
        subtitleItem = subtitle.Object.Add(new UiItem { UiAnimation = UiAnimation.Fade(0.2f) });
        subtitleItem.SetInstantVisibility(false);
        var header = Row(spacing: 16, padding: new Insets(Margin, 0)).With(
            back.Button, Column(spacing: 0).GrowWidth().With(title, subtitle), close.Button);
        header.Filling().Height(HeaderHeight);
        (header.AnchorMin, header.AnchorMax, header.Pivot) = (Align.UpperLeft, Align.UpperRight, Align.Upper);
        return Layer().With(header);
    }
}

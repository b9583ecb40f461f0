using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// Covers everything while a game is prepared, or something else that takes a while. If that fails, it shows the error and
/// asks how to go on. It is hidden, loading, or showing an error; the latest call decides.
/// </summary>
public sealed class LoadingScreenView : Screen
{
    private const string LoadingKey = "view.loadingscreen.loading";
    private const string CancelKey = "view.loadingscreen.button.cancel";
    private const string RetryKey = "view.loadingscreen.button.retry";

    private readonly Button okButton = Button(DialogView.BtnOk, ButtonStyle.Primary);
    private readonly Button retryButton = Button(RetryKey, ButtonStyle.Primary);
    private readonly Button cancelButton = Button(CancelKey, ButtonStyle.Quiet);
    private readonly Label errorTitle = Label(TextStyle.Title, align: Align.Centre).GrowWidth();
    private readonly Label errorBody = Label(TextStyle.Body with { Color = Theme.TextQuiet }, align: Align.Centre).GrowWidth();
    private readonly Sprite ground = Layer().Add(new Sprite { Artwork = Artworks.Night });
    private readonly UiItem background = new() { UiAnimation = UiAnimation.Fade(0.25f) };
    private readonly UiItem loadingUI = new() { UiAnimation = UiAnimation.Fade(0.25f) };
    private readonly UiItem errorUI = new() { UiAnimation = UiAnimation.Fade(0.25f) };
    private TaskCompletionSource<bool>? answer;
    private int changes;

    public override string DisplayName => "Loading Screen";

    /// <summary>Ends when the loading panel is visible, or when a newer call replaces it.</summary>
    public Task BeginLoading(CancellationToken ct = default) => Change(loadingUI, ct);

    /// <summary>Ends when the whole screen has disappeared. If it is cancelled, the screen disappears at once.</summary>
    public async Task StopLoading(CancellationToken ct = default)
    {
        var change = changes + 1;
        try
        {
            await Change(null, ct);
        }
        finally
        {
            if (change == changes && this.Exists())
            {
                foreach (var part in new[] { loadingUI, errorUI, background })
                    part.SetInstantVisibility(false);
            }
        }
    }

    /// <summary>
    /// Shows an error, and answers whether the user wants to try again. After a fatal error there is only an OK button, which answers false.
    /// A newer error replaces an unanswered one, whose task is then cancelled.
    /// </summary>
    /// <param name="title">What happened; an empty text keeps the one before.</param>
    /// <param name="body">What to do; an empty text keeps the one before.</param>
    /// <param name="isNonFatal">Whether it makes sense to try again.</param>
    /// <param name="keyCancelBtn">The key of another text for "cancel".</param>
    /// <param name="keyRetryButton">The key of another text for "try again".</param>
    /// <param name="keyOkButton">The key of another text for "OK".</param>
    /// <param name="showInstant">Whether the loading panel disappears without fading out.</param>
    /// <param name="ct">Cancels the question, but leaves the panel open.</param>
    public async Task<bool> BeginErrorMessage(
        string title, string body, bool isNonFatal, string? keyCancelBtn = null, string? keyRetryButton = null,
        string? keyOkButton = null, bool showInstant = false, CancellationToken ct = default)
    {
        answer?.TrySetCanceled(CancellationToken.None);
        var asked = answer = new TaskCompletionSource<bool>();
        if (showInstant)
            loadingUI.SetInstantVisibility(false);
        await Change(errorUI, ct, () =>
        {
            errorTitle.SetPlain(title.Length > 0 ? title : errorTitle.Text);
            errorBody.SetPlain(body.Length > 0 ? body : errorBody.Text);
            cancelButton.ShownIf(isNonFatal).SetKey(keyCancelBtn ?? CancelKey);
            retryButton.ShownIf(isNonFatal).SetKey(keyRetryButton ?? RetryKey);
            okButton.ShownIf(!isNonFatal).SetKey(keyOkButton ?? DialogView.BtnOk);
        });

        var again = false;
        await AsyncFlow.Branch()
            .AddBranch(cancelled => asked.Task.WaitAsync(cancelled), chosen => again = chosen)
            .AddBranch(BackHandler.SelectBack)
            .Await(ct);
        return again;
    }

    /// <summary>Whether the screen still covers what lies behind it.</summary>
    public bool IsCovering => background.Visible;

    public bool IsShowingErrorMessage() => errorUI.Visible;

    protected override SceneObject Build()
    {
        okButton.Clicked += () => answer?.TrySetResult(false);
        cancelButton.Clicked += () => answer?.TrySetResult(false);
        retryButton.Clicked += () => answer?.TrySetResult(true);

        ground.Object.Add(new PressBlocker());
        ground.Object.Add(background);
        Layer().With(
            new SceneObject("cards").Centred().Add<ShufflingCards>(),
            Row().At(Align.Centre, 0, -140).Add(new AnimatedLoadingText(TextStyle.Subtitle, LoadingKey))).Add(loadingUI);
        Layer().With(ErrorPanel()).Add(errorUI);
        foreach (var part in new[] { background, loadingUI, errorUI })
            part.SetInstantVisibility(false);
        return Layer().With(background, loadingUI, errorUI);
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());

    protected override void Configure(View view)
    {
        view.AlwaysOnTop = true;
        view.DisableViewsUnderneath = false;
        view.ExcludeFromViewHistory = true;
    }

    protected override void Destroyed() => answer?.TrySetCanceled(CancellationToken.None);

    private SceneObject ErrorPanel()
    {
        var sign = new SceneObject("sign") { Size = new(64) };
        sign.Add(new Box { Fill = Theme.Accent.Fade(0.14f), Radius = 32 });
        var panel = Panel(Theme.Surface, radius: 22, padding: 32, spacing: 16, shadow: Shadow.High).Width(480).Centred().With(
            sign.With(Icon(Icons.Info, Theme.Accent, 32).Centred()),
            errorTitle,
            errorBody,
            Row(padding: new Insets(0, 12, 0, 0)).With(cancelButton, retryButton, okButton));
        panel.Get<Column>()!.Alignment = Align.Upper;
        return panel;
    }

    /// <summary>Hides the current panel and shows the next one, unless a newer call has asked for another meanwhile.</summary>
    private async Task Change(UiItem? next, CancellationToken ct, Action? fill = null)
    {
        var change = ++changes;
        if (next is not null)
        {
            // It covers the screens with what lies behind them, which is the table already when a game begins.
            ground.Artwork = ViewController.Instance?.OpenBackground().Artwork ?? Artworks.Night;
            background.SetVisibility(true);
        }
        foreach (var panel in new[] { loadingUI, errorUI })
        {
            if (panel != next)
                await panel.Hide(ct);
        }
        if (change != changes)
            return;
        fill?.Invoke();
        await (next?.Show(ct) ?? background.Hide(ct));
    }
}

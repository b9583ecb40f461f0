using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>Lies above all screens of the tour. It lights one element after the other, and explains it in a bubble.</summary>
public sealed class TutorialView : Screen
{
    private readonly Spotlight light = new SceneObject("spotlight").Add(new Spotlight());
    private readonly TutorialArrow arrow = TutorialArrow.Make();

    public override string DisplayName => "TutorialView";

    /// <summary>Moves the light to an element, and opens the bubble there.</summary>
    public async Task ShowDialog(IScenePart target, TutorialArrow.Data data, CancellationToken ct)
    {
        light.Show(target);
        await arrow.Hide(ct);
        arrow.SetData(data);
        await arrow.Show(target, ct);
    }

    public Task HideDialog(CancellationToken ct)
    {
        light.Hide();
        return arrow.Hide(ct);
    }

    /// <summary>Returns when the user presses the button "Next" or the lit element. The back key leaves the tour.</summary>
    public Task SelectNext(CancellationToken ct) => AsyncFlow.Branch()
        .AddBranch(arrow.NextButton.Select)
        .AddBranch(light.Zone.Select)
        .AddBranch(end => BackHandler.Answer(arrow.SkipButton.Click, end))
        .Await(ct);

    public Task SelectSkip(CancellationToken ct) => arrow.SkipButton.Select(ct);

    protected override SceneObject Build() => Layer().With(light, arrow);

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());

    protected override void Configure(View view)
    {
        view.AlwaysOnTop = view.ExcludeFromViewHistory = true;
        view.DisableViewsUnderneath = false;
    }
}

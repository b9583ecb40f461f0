using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views.Components;

namespace Tavorin.Nimbrel.Views;

/// <summary>
/// The base of screens written in code: <see cref="Build"/> is the picture, awaitable <c>Select…</c> operations are
/// what a person can choose. Where to go next is the journey's business.
/// </summary>
public abstract class Screen : Component, IView, IAsyncDisposable
{
    public View View { get; } = new();

    public virtual string DisplayName => GetType().Name;

    public Type Type => GetType();

    /// <summary>Closing is awaited by who opened the screen: <c>await using var friends = await …</c></summary>
    public async ValueTask DisposeAsync()
    {
        if (this.Exists())
            await AsyncViewUtil.Close(View, CancellationToken.None);
    }

    /// <summary>The object that a screen stands on, with a canvas and its <see cref="Views.View"/>.</summary>
    internal SceneObject MakeObject()
    {
        var made = new SceneObject(GetType().Name);
        made.Add<Canvas>();
        made.Add(View);
        made.Add(this);
        return made;
    }

    /// <summary>The screen's content. It fills the canvas unless it says otherwise.</summary>
    protected abstract SceneObject Build();

    /// <summary>What brings the content in and out; a short fade unless the screen knows better.</summary>
    protected virtual UiItemBase Animate(SceneObject content) => content.Add(new UiItem { UiAnimation = UiAnimation.Fade(0.2f) });

    /// <summary>How the screen behaves in the stack.</summary>
    protected virtual void Configure(View view)
    {
    }

    protected override void Created()
    {
        var content = Build();
        content.Parent = Object;
        Object.Add(new ViewAnimator { UiItem = Animate(content) });
        View.ScreenName = DisplayName;
        Configure(View);
    }
}

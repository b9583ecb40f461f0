using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views.Components;

namespace Tavorin.Nimbrel.Views;

/// <summary>
/// The base of screens written in code. <see cref="Build"/> makes the picture, and the awaitable <c>Select…</c> methods are the user's choices.
/// The journey decides what follows from them.
/// </summary>
public abstract class Screen : Component, IView, IAsyncDisposable
{
    public View View { get; } = new();

    public virtual string DisplayName => GetType().Name;

    public Type Type => GetType();

    /// <summary>Closes the screen at the end of a journey: <c>await using var friends = await …</c></summary>
    public async ValueTask DisposeAsync()
    {
        if (this.Exists())
            await AsyncViewUtil.Close(View, CancellationToken.None);
    }

    /// <summary>Makes the object that holds the screen, with a canvas and its <see cref="Views.View"/>.</summary>
    internal SceneObject MakeObject()
    {
        var made = new SceneObject(GetType().Name);
        made.Add<Canvas>();
        made.Add(View);
        made.Add(this);
        return made;
    }

    /// <summary>Makes the screen's content. It fills the canvas unless it sets its own size.</summary>
    protected abstract SceneObject Build();

    /// <summary>The animation with which the content comes and goes, by default a short fade.</summary>
    protected virtual UiItemBase Animate(SceneObject content) => content.Add(new UiItem { UiAnimation = UiAnimation.Fade(0.2f) });

    /// <summary>Sets how the screen behaves among the other screens.</summary>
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

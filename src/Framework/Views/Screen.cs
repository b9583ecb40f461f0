using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views.Components;

namespace Tavorin.Nimbrel.Views;

/// <summary>
/// The base of screens written in code: <see cref="Build"/> is the picture, awaitable <c>Select…</c> operations are
/// what a person can choose. Where to go next is the journey's business.
/// </summary>
public abstract class Screen : Component, IView, IAsyncDisposable
{
    public View View { get; private set; } = null!;

    public virtual string DisplayName => GetType().Name;

    public Type Type => GetType();

    /// <summary>The screen object of a class: a canvas, its <see cref="Views.View"/> and the screen itself.</summary>
    public static SceneObject Template<TScreen>()
        where TScreen : Screen, new() => Template(new TScreen());

    /// <summary>Closing is awaited by who opened the screen: <c>await using var friends = await …</c></summary>
    public async ValueTask DisposeAsync()
    {
        if (this.Exists())
            await AsyncViewUtil.Close(View, CancellationToken.None);
    }

    internal static Func<SceneObject>? TemplateOf(Type type) =>
        type.IsAssignableTo(typeof(Screen)) && !type.IsAbstract && type.GetConstructor(Type.EmptyTypes) is not null
            ? () => Template((Screen)Activator.CreateInstance(type)!)
            : null;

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
        View = Object.Get<View>()!;
        var content = Build();
        content.Parent = Object;
        Object.Add(new ViewAnimator { UiItem = Animate(content) });
        Configure(View);
    }

    internal static SceneObject Template(Screen screen)
    {
        var made = new SceneObject(screen.GetType().Name);
        made.Add<Canvas>();
        made.Add<View>();
        made.Add(screen);
        return made;
    }
}

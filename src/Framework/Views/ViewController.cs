using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Logging;

namespace Tavorin.Nimbrel.Views;

/// <summary>A screen that was on top when another one was opened over it.</summary>
public sealed record HistoryEntry(Type ViewType, ViewData Data);

/// <summary>
/// The stack of all screens. It makes them, orders them, hides the covered ones and shows them again, and remembers which screens the user came from.
/// </summary>
public sealed class ViewController : Component, IUpdated
{
    private const int BackgroundOrder = 1;
    private const int FirstOrder = 2;
    private const int AlwaysOnTopOrder = 99;

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<ViewController>();

    private static readonly PerLoop<ViewController?> InUse = new(() => null);

    private readonly List<IView> instancedViews = [];
    private readonly List<View> viewStack = [];
    private readonly Stack<HistoryEntry> viewHistory = new();
    private BackgroundView? backgroundView;

    public ViewController()
    {
        TabletViews = new ViewContainerOverride(DesktopViews);
        PhoneViews = new ViewContainerOverride(TabletViews);
    }

    public static bool HasInstance => InUse.Current.Exists();

    public static ViewController? Instance
    {
        get
        {
            if (HasInstance)
                return InUse.Current;
            Logger.Warning("No instance of ViewController! Ignore when shutting down editor.");
            return null;
        }
    }

    /// <summary>The stacked screens, the top one last.</summary>
    public IReadOnlyList<View> ViewStack => viewStack;

    public IReadOnlyCollection<HistoryEntry> ViewHistory => viewHistory;

    /// <summary>How screens are made. A screen that looks different on a tablet or a phone gets a template there.</summary>
    public ViewContainer DesktopViews { get; } = new();

    public ViewContainer TabletViews { get; }

    public ViewContainer PhoneViews { get; }

    /// <summary>Raised with a screen that has come to the top; null if the screen before it no longer exists.</summary>
    public event Action<View?>? OnShowView;

    public event Action<View>? OnHideView;

    private ViewContainer CurrentViews => GameLoop.Current.Device.Kind switch
    {
        DeviceKind.Phone => PhoneViews,
        DeviceKind.Tablet => TabletViews,
        _ => DesktopViews,
    };

    /// <summary>Makes the controller on an object of its own, which survives a change of scene.</summary>
    public static ViewController Create()
    {
        var place = new SceneObject("views", GameLoop.Current.Scene.Root) { SurvivesSceneChange = true };
        return place.Fill().Add(new ViewController());
    }

    public View? GetTopView() => viewStack.LastOrDefault();

    public T OpenView<T>(ViewData? viewData = null)
        where T : IView => OpenView<T>(null, viewData);

    /// <summary>Opens a screen on top, or a page below the open questions. It is configured before it loads.</summary>
    public T OpenView<T>(Action<T>? configure, ViewData? viewData = null)
        where T : IView
    {
        var screen = GetView<T>();
        configure?.Invoke(screen);
        StackViewOnTop(screen.View, viewData);
        return screen;
    }

    /// <summary>
    /// Opens a new screen on top, and waits until it is shown. The caller has to close it: <c>await using var friends = await
    /// screens.Open(() => new FriendsView(manager), ct);</c> Until then, a page is shown again whenever the screens above it have closed.
    /// </summary>
    /// <param name="make">Makes the screen.</param>
    /// <param name="ct">Cancels the wait, and closes the screen.</param>
    /// <param name="fill">Sets the screen's data before it is shown, so that it isn't empty at first.</param>
    public async Task<T> Open<T>(Func<T> make, CancellationToken ct, Action<T>? fill = null)
        where T : Screen
    {
        ct.ThrowIfCancellationRequested();
        var screen = make();
        Adopt(screen);
        fill?.Invoke(screen);
        screen.View.IsHeld = true;
        StackViewOnTop(screen.View, null);
        try
        {
            await AsyncViewUtil.WaitForShow(screen, ct);
            return screen;
        }
        catch
        {
            screen.View.Close();
            throw;
        }
    }

    /// <summary>The existing screen of a class, or a new one for this form of device. It isn't opened.</summary>
    public T GetView<T>()
        where T : IView
    {
        if (GetViewInstance(typeof(T)) is { } found)
            return (T)found;
        var made = CurrentViews.GetTemplate(typeof(T))();
        Adopt(made);
        return (T)(object)made;
    }

    public BackgroundView OpenBackground() =>
        backgroundView.Exists() ? backgroundView : backgroundView = OpenView<BackgroundView>();

    /// <summary>
    /// Removes a screen from the stack, and shows the screens that it covered. Other classes call <see cref="View.Close"/> instead.
    /// </summary>
    public void CloseView(View viewToClose)
    {
        var wasOnTop = viewStack.FindLast(view => viewToClose.StaysAbovePages || !view.StaysAbovePages) == viewToClose;
        viewStack.Remove(viewToClose);
        // While the screen disappears, it stays above those that come back, unless another one covers it.
        if (!viewToClose.IsCovered)
            viewToClose.Object.Order += 2;
        viewToClose.IsCovered = false;
        if (viewToClose.DestroyWhenClosed || viewToClose.IsHeld)
        {
            instancedViews.RemoveAll(screen => screen.View == viewToClose);
            viewToClose.DestroyWhenHidden = true;
        }
        if (!viewToClose.ExcludeFromViewHistory)
            ForgetOwnHistory(viewToClose, wasOnTop);
        viewToClose.WhenUncovering = () => ReturnTo(viewToClose, wasOnTop);
        viewToClose.VisualHide();
        OnHideView?.Invoke(viewToClose);
    }

    /// <summary>
    /// In a development build, Escape closes the top screen, whatever its journey waits for. If the key was also
    /// released in this frame, the journeys have handled it already, and the top screen may be another one.
    /// </summary>
    public void Update()
    {
        var keys = GameLoop.Current.Keys;
        if (DebugBuild.IsOn && viewStack.Count > 1 && keys.WasPressed(Key.Escape) && !keys.WasReleased(Key.Escape))
            viewStack[^1].Close();
    }

    protected override void Created()
    {
        if (HasInstance)
            Object.Destroy();
        else
            InUse.Current = this;
    }

    private IView? GetViewInstance(Type type)
    {
        var found = instancedViews.Find(screen => screen.Type == type && !screen.View.OneObjectPerOpening);
        found?.View.Object.Active = true;
        return found;
    }

    private void Adopt(Screen screen)
    {
        screen.MakeObject().Parent = Object;
        instancedViews.Add(screen);
        screen.View.OnVisualHideComplete += view =>
        {
            if (view.DestroyWhenHidden)
                DestroyViewInstance(view);
        };
    }

    private void StackViewOnTop(View view, ViewData? viewData)
    {
        var questions = viewStack.FindIndex(other => other.StaysAbovePages && other != view);
        var place = view.StaysAbovePages || questions < 0 ? viewStack.Count : questions;
        var topView = viewStack.Take(place).LastOrDefault();
        // Only the screens that are below now will be hidden: one that opens later lies above this one, even if it is shown first.
        var below = viewStack.Take(place).Where(other => other != view).ToArray();
        view.WhenCovering = view.DisableViewsUnderneath ? () => HideBelow(below) : null;
        view.WhenUncovering = null;
        if (topView is { ExcludeFromViewHistory: false })
            viewHistory.Push(new HistoryEntry(ScreenOf(topView).Type, topView.ViewData));
        if (!viewStack.Contains(view))
            viewStack.Insert(place, view);
        UpdateSortingOrder();

        view.DestroyWhenHidden = view.IsCovered = false;
        view.WhenLoaded = () =>
        {
            if (viewStack.Contains(view) && !view.IsCovered)
                view.VisualShow();
        };
        if (view.IsDeactivated)
            view.Reactivate(viewData);
        else
            view.Initialize(viewData);
        OnShowView?.Invoke(view);
    }

    private void HideBelow(View[] below)
    {
        foreach (var view in below.Reverse())
        {
            if (!viewStack.Contains(view) || view.AlwaysOnTop || ScreenOf(view) is BackgroundView)
                continue;
            // A covered page is kept for the journey that opened it. A dialog or notice in front of it is closed for good.
            view.DestroyWhenHidden = view.DestroyWhenClosed && !(view.IsHeld && view.DisableViewsUnderneath);
            view.IsCovered = true;
            view.VisualHide();
            // If the view was still being shown, it hasn't hidden the screens below it yet.
            if (view.DisableViewsUnderneath && view.WhenCovering is null)
                return;
        }
    }

    private void ReturnTo(View closed, bool wasOnTop)
    {
        if (closed.DisableViewsUnderneath)
            ShowUncovered();
        if (!wasOnTop || !viewHistory.TryPop(out var entry))
            return;
        var view = GetViewInstance(entry.ViewType)?.View;
        view?.Reactivate(entry.Data);
        OnShowView?.Invoke(view);
    }

    private void ShowUncovered()
    {
        var covering = viewStack.FindLastIndex(view => view.DisableViewsUnderneath);
        foreach (var view in viewStack.Skip(covering).ToArray())
        {
            if (view.State is not (ViewState.Hidden or ViewState.Hiding))
                continue;
            // A dialog that was covered has answered "cancel" already.
            if (view.OneObjectPerOpening && view.DestroyWhenHidden)
                continue;
            view.DestroyWhenHidden = view.IsCovered = false;
            // A screen that is still loading shows itself when it is ready.
            if (view.WhenLoaded is null)
                view.VisualShow();
        }
    }

    /// <summary>Removes a closed screen from the history. The other entries still tell which screens the user came from.</summary>
    private void ForgetOwnHistory(View view, bool wasOnTop)
    {
        var type = ScreenOf(view).Type;
        if (wasOnTop)
        {
            if (viewHistory.TryPeek(out var top) && top.ViewType == type)
                viewHistory.Pop();
            return;
        }
        var entries = viewHistory.Reverse().ToList();
        if (entries.FindLastIndex(entry => entry.ViewType == type) is >= 0 and var own)
            entries.RemoveAt(own);
        viewHistory.Clear();
        entries.ForEach(viewHistory.Push);
    }

    private void UpdateSortingOrder()
    {
        var order = FirstOrder;
        foreach (var view in viewStack)
            view.Object.Order = ScreenOf(view) is BackgroundView ? BackgroundOrder : view.AlwaysOnTop ? AlwaysOnTopOrder : order++;
    }

    private void DestroyViewInstance(View view)
    {
        instancedViews.RemoveAll(screen => screen.View == view);
        viewStack.Remove(view);
        view.Object.Destroy();
    }

    private static IView ScreenOf(View view) => view.Object.Get<IView>()!;
}

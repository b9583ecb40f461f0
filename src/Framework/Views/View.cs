using System.Numerics;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.Views;

/// <summary>The state of a screen between hidden and shown.</summary>
public enum ViewState
{
    Hidden,
    Showing,
    Shown,
    Hiding,
}

/// <summary>
/// The life of a screen: it is loaded, shown, covered, shown again and closed. Screens don't derive from this
/// class; they are an <see cref="IView"/> on the same object, and listen to its events.
/// </summary>
public sealed class View : Component
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<View>();

    private int transition;
    private bool closesWhenShown;

    /// <summary>Whether the screen's object is destroyed after it was closed or covered; otherwise it is kept for the next time.</summary>
    public bool DestroyWhenClosed { get; set; } = true;

    /// <summary>Whether the screens below are hidden while this one is shown.</summary>
    public bool DisableViewsUnderneath { get; set; } = true;

    /// <summary>Whether the screens below are shown again only after this one has disappeared.</summary>
    public bool WaitForAnimateOut { get; set; }

    public bool AlwaysOnTop { get; set; }

    /// <summary>Whether pages that are opened later come in below this screen, so that they don't hide an open question.</summary>
    public bool StaysAbovePages { get; set; }

    public bool ExcludeFromViewHistory { get; set; }

    /// <summary>Where notices appear while this screen is open, also under others: where the user has no cards, for instance.</summary>
    public Vector2 NoticePlace { get; set; } = Align.LowerLeft;

    /// <summary>Whether each opening makes a new object, so that two questions never share a dialog.</summary>
    public bool OneObjectPerOpening { get; set; }

    public OrientationLock? OrientationLock { get; set; }

    public bool AnalyticsTrackScreen { get; set; } = true;

    public string ScreenName { get; set; } = "";

    public string ScreenClass { get; set; } = "";

    public ViewState State { get; private set; }

    public bool InTransition => State is ViewState.Showing or ViewState.Hiding;

    /// <summary>True until the screen has been shown completely, and again after it has been hidden.</summary>
    public bool IsHidden => State is ViewState.Hidden or ViewState.Showing;

    public bool IsInitialized { get; private set; }

    public bool IsDeactivated { get; private set; }

    public ViewData ViewData { get; private set; } = new();

    public event Action? OnStartLoad, OnLoadComplete;

    public event Action? OnVisualShow, OnVisualShowComplete, OnVisualHide;

    public event Action<View>? OnVisualHideComplete;

    /// <summary>Raised when the screens below are to be hidden, and to be shown again.</summary>
    public event Action? OnHideBelow, OnShowBelow;

    /// <summary>Raised when the screen is deactivated, and when it is active again.</summary>
    public event Action? OnReactivate, OnDeactivate;

    /// <summary>Raised when a close really begins.</summary>
    public event Action? OnClose;

    /// <summary>The controller's next step when the screen has loaded, when it covers the screens below, and when it uncovers them.</summary>
    internal Action? WhenLoaded { get; set; }

    internal Action? WhenCovering { get; set; }

    internal Action? WhenUncovering { get; set; }

    internal bool DestroyWhenHidden { get; set; }

    /// <summary>Whether the journey that opened the screen also closes it, and the screen is destroyed then.</summary>
    internal bool IsHeld { get; set; }

    /// <summary>Whether the screen is hidden because another one covers it. It is still in the stack.</summary>
    internal bool IsCovered { get; set; }

    public void Initialize(ViewData? viewData = null)
    {
        ViewData = viewData ?? new ViewData();
        Object.Active = true;
        OnStartLoad?.Invoke();
        Join(Object.Components.OfType<IViewLoader>().ToArray(), (loader, done) => loader.Load(this, done), LoadComplete);
    }

    public void VisualShow()
    {
        OrientationLock?.UpdateOrientation();
        State = ViewState.Showing;
        IsCovered = false;
        Object.IsLeaving = false;
        var run = ++transition;
        OnVisualShow?.Invoke();
        Join(Object.Components.OfType<IViewPresenter>().ToArray(), (presenter, done) => presenter.Show(done), () =>
        {
            if (run == transition)
                ShowComplete();
        });
        ReportScreenView();
    }

    public void VisualHide()
    {
        // A hide interrupts a show that still runs. If a close was to follow that, it happens now.
        if (closesWhenShown)
        {
            CloseNow();
            return;
        }
        State = ViewState.Hiding;
        Object.IsLeaving = true;
        var run = ++transition;
        OnVisualHide?.Invoke();
        Join(Object.Components.OfType<IViewPresenter>().ToArray(), (presenter, done) => presenter.Hide(done), () =>
        {
            if (run == transition)
                HideComplete();
        });
        if (!WaitForAnimateOut)
            ShowBelow();
    }

    /// <summary>Closes the screen. If it is still being shown, it closes after that. If it is closed already, nothing happens.</summary>
    public void Close()
    {
        if (!this.Exists())
            return;
        if (State == ViewState.Hiding && !IsCovered)
            Logger.Info("View is already being hidden, close ignored.", this);
        else if (State == ViewState.Showing)
            closesWhenShown = Object.IsLeaving = true;
        else
            CloseNow();
    }

    public void OnBackPressed() => Close();

    public void HideBelow()
    {
        OnHideBelow?.Invoke();
        var next = WhenCovering;
        WhenCovering = null;
        next?.Invoke();
    }

    public void Deactivate()
    {
        IsDeactivated = true;
        OnDeactivate?.Invoke();
    }

    public void Reactivate() => Reactivate(ViewData);

    public void Reactivate(ViewData? viewData)
    {
        if (IsDeactivated)
            OnReactivate?.Invoke();
        OrientationLock?.UpdateOrientation();
        ViewData = viewData ?? new ViewData();
        IsDeactivated = false;
        ReportScreenView();
    }

    private static void Join<T>(IEnumerable<T> participants, Action<T, Action> start, Action onComplete)
    {
        var joiner = new MultiCallback();
        joiner.OnComplete += onComplete;
        foreach (var participant in participants)
            start(participant, joiner.GetCallback());
        joiner.Start();
    }

    private void LoadComplete()
    {
        if (!IsAlive)
            return;
        OnLoadComplete?.Invoke();
        var next = WhenLoaded;
        WhenLoaded = null;
        next?.Invoke();
        IsInitialized = true;
    }

    private void ShowComplete()
    {
        State = ViewState.Shown;
        OnVisualShowComplete?.Invoke();
        if (closesWhenShown)
            CloseNow();
        else if (State == ViewState.Shown)
            HideBelow();
    }

    private void HideComplete()
    {
        State = ViewState.Hidden;
        if (WaitForAnimateOut)
            ShowBelow();
        OnVisualHideComplete?.Invoke(this);
    }

    private void ShowBelow()
    {
        OnShowBelow?.Invoke();
        var next = WhenUncovering;
        WhenUncovering = null;
        next?.Invoke();
    }

    private void CloseNow()
    {
        closesWhenShown = false;
        OnClose?.Invoke();
        if (ViewController.HasInstance)
            ViewController.Instance!.CloseView(this);
    }

    private void ReportScreenView()
    {
        if (!AnalyticsTrackScreen || ScreenName.Length == 0)
            return;
        Logger.Info($"[ZOR-ANALYTICS] SHOW VIEW, ScreenName: {ScreenName}, ScreenClass: {ScreenClass}", this);
        if (ScreenClass.Length == 0)
            ZORAnalytics.ScreenView(ScreenName);
        else
            ZORAnalytics.ScreenView(ScreenName, ScreenClass);
    }
}

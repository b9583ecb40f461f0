using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.Views;

/// <summary>Where a screen stands between hidden and shown.</summary>
public enum ViewState
{
    Hidden,
    Showing,
    Shown,
    Hiding,
}

/// <summary>
/// The life of a screen: loaded, shown, covered, shown again, closed. Screens do not derive from it;
/// they stand beside it as <see cref="IView"/> and listen to its events.
/// </summary>
public sealed class View : Component
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<View>();

    private int transition;
    private bool closesWhenShown;

    /// <summary>Whether the screen object goes when it was closed or covered; otherwise it is kept for the next time.</summary>
    public bool DestroyWhenClosed { get; set; } = true;

    /// <summary>Whether the screens below are hidden while this one is shown.</summary>
    public bool DisableViewsUnderneath { get; set; } = true;

    /// <summary>Whether the screens below come back only after this one has gone.</summary>
    public bool WaitForAnimateOut { get; set; }

    public bool AlwaysOnTop { get; set; }

    /// <summary>Whether pages that open later come in beneath it: nobody takes a question away that isn't answered yet.</summary>
    public bool StaysAbovePages { get; set; }

    public bool ExcludeFromViewHistory { get; set; }

    /// <summary>Whether the user works at the lower edge of the screen, as with cards in the hand. Notices come in at the upper one then.</summary>
    public bool NeedsLowerEdge { get; set; }

    /// <summary>Whether every opening gets an object of its own: two questions are never asked by one dialog.</summary>
    public bool OneObjectPerOpening { get; set; }

    public OrientationLock? OrientationLock { get; set; }

    public bool AnalyticsTrackScreen { get; set; } = true;

    public string ScreenName { get; set; } = "";

    public string ScreenClass { get; set; } = "";

    public ViewState State { get; private set; }

    public bool InTransition => State is ViewState.Showing or ViewState.Hiding;

    /// <summary>True until the screen has come in, and again once it has gone.</summary>
    public bool IsHidden => State is ViewState.Hidden or ViewState.Showing;

    public bool IsInitialized { get; private set; }

    public bool IsDeactivated { get; private set; }

    public ViewData ViewData { get; private set; } = new();

    public event Action? OnStartLoad, OnLoadComplete;

    public event Action? OnVisualShow, OnVisualShowComplete, OnVisualHide;

    public event Action<View>? OnVisualHideComplete;

    /// <summary>The moments at which the screens below should go and come back.</summary>
    public event Action? OnHideBelow, OnShowBelow;

    public event Action? OnReactivate, OnDeactivate;

    /// <summary>Raised when a close really begins.</summary>
    public event Action? OnClose;

    /// <summary>Set by the controller: its next step when the screen has loaded, when it covers those below, and when it uncovers them.</summary>
    internal Action? WhenLoaded { get; set; }

    internal Action? WhenCovering { get; set; }

    internal Action? WhenUncovering { get; set; }

    internal bool DestroyWhenHidden { get; set; }

    /// <summary>Whether it belongs to whoever opened it, and goes for good when they close it.</summary>
    internal bool IsHeld { get; set; }

    /// <summary>Whether it went, or is on its way out, because another screen covers it. It still stands in the stack.</summary>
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
        Object.Interactive = true;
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
        // A hide ends a show that still runs, and with it the wait of a close that was to follow.
        if (closesWhenShown)
        {
            CloseNow();
            return;
        }
        State = ViewState.Hiding;
        // Until it has gone it catches presses, and does nothing with them.
        Object.Interactive = false;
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

    /// <summary>
    /// Closes the screen: at once when it is shown, after it has come in when it is still on its way. One that is gone stays gone.
    /// </summary>
    public void Close()
    {
        if (!this.Exists())
            return;
        if (State == ViewState.Hiding && !IsCovered)
            Logger.Info("View is already being hidden, close ignored.", this);
        else if (State == ViewState.Showing)
            (closesWhenShown, Object.Interactive) = (true, false);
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

    public void Reactivate()
    {
        OnReactivate?.Invoke();
        Reactivate(ViewData);
    }

    public void Reactivate(ViewData? viewData)
    {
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

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>A control that is on or off.</summary>
public sealed class Toggle : Control
{
    private bool isOn;

    /// <summary>Raised when the user or the app switches the toggle. <see cref="SetWithoutNotify"/> doesn't raise it.</summary>
    public event Action<bool>? Changed;

    /// <summary>Raised whenever the toggle looks different, also after <see cref="SetWithoutNotify"/>.</summary>
    public event Action<bool>? Shown;

    public bool IsOn
    {
        get => isOn;
        set
        {
            if (isOn == value || (!value && Group?.Holds(this) == true))
                return;
            SetWithoutNotify(value);
            Changed?.Invoke(value);
        }
    }

    /// <summary>Of the toggles in one group at most one is on.</summary>
    public ToggleGroup? Group
    {
        get;
        set
        {
            field?.Leave(this);
            field = value;
            value?.Join(this);
        }
    }

    protected override bool IsSelected => isOn;

    public void SetWithoutNotify(bool on)
    {
        isOn = on;
        if (on)
            Group?.TurnOthersOff(this);
        Shown?.Invoke(on);
        ShowState();
    }

    internal void TurnedOffByGroup()
    {
        SetWithoutNotify(false);
        Changed?.Invoke(false);
    }

    protected override void Press() => IsOn = !IsOn;

    protected override void Destroyed() => Group?.Leave(this);
}

/// <summary>A group of toggles of which at most one is on.</summary>
public sealed class ToggleGroup
{
    private readonly List<Toggle> members = [];

    public Toggle? Selected => members.Find(toggle => toggle.IsOn);

    internal void Join(Toggle toggle)
    {
        members.Add(toggle);
        if (toggle.IsOn)
            TurnOthersOff(toggle);
    }

    internal void Leave(Toggle toggle) => members.Remove(toggle);

    internal bool Holds(Toggle toggle) => Selected == toggle;

    internal void TurnOthersOff(Toggle chosen)
    {
        foreach (var other in members.Where(other => other != chosen && other.IsOn).ToArray())
            other.TurnedOffByGroup();
    }
}

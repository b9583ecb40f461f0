namespace Tavorin.Nimbrel.Localisation;

/// <summary>
/// Keeps what an element says in the current language. It is told how to say it, so it serves any label or placeholder:
/// <c>label.Object.Add(new LocalisableText("btn.ok", text => label.Text = text))</c>.
/// </summary>
public sealed class LocalisableText(string key, Action<string> show) : Component
{
    private string key = key;

    /// <summary>A new key shows its text at once.</summary>
    public string Key
    {
        get => key;
        set
        {
            key = value;
            Refresh();
        }
    }

    protected override void Created()
    {
        LanguageManager.OnChangedLocalisation += Refresh;
        Refresh();
    }

    protected override void Destroyed() => LanguageManager.OnChangedLocalisation -= Refresh;

    private void Refresh() => show(key.Localise());
}

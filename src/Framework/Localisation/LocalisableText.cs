namespace Tavorin.Nimbrel.Localisation;

/// <summary>
/// Keeps the text of an element in the current language. The caller says how to show it, so it works for any
/// label or placeholder: <c>label.Object.Add(new LocalisableText("btn.ok", text => label.Text = text))</c>.
/// </summary>
public sealed class LocalisableText(string key, Action<string> show) : Component
{
    /// <summary>A new key shows its text at once.</summary>
    public string Key
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    } = key;

    protected override void Created()
    {
        LanguageManager.OnChangedLocalisation += Refresh;
        Refresh();
    }

    protected override void Destroyed() => LanguageManager.OnChangedLocalisation -= Refresh;

    private void Refresh() => show(Key.Localise());
}

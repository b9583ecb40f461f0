/*
 * Lays out a single line with a button and a note below it; the page has no data and leaves
 * reacting to ShowLegal to the code that uses it.
 */
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>The settings page that leads to the legal documents.</summary>
public sealed class SettingsLegalView : SettingsPage
{
    public override string DisplayName => "SettingsLegal";

    public Button ShowLegal { get; } = Button("view.settings.legal.button.show", ButtonStyle.Primary);

    protected override SceneObject BuildPage() => Lines(
        Line("view.settings.legal.label.documents", ShowLegal),
        Note("view.settings.legal.label.body"));
}

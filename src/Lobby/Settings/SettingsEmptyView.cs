namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>An empty page for settings that don't exist yet.</summary>
public sealed class SettingsEmptyView : SettingsPage
{
    protected override SceneObject BuildPage() => Lines();
}

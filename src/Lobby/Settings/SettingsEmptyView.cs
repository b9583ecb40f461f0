namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>A page whose time has yet to come.</summary>
public sealed class SettingsEmptyView : SettingsPage
{
    protected override SceneObject BuildPage() => Lines();
}

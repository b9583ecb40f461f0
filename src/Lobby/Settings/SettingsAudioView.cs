/*
 * Copies the game and UI volumes into two sliders. SettingsFlow fills the page from the shared
 * SoundManager and then hands it to SoundSettingsFlow for as long as it is open.
 */
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>The settings page about the volumes.</summary>
public sealed class SettingsAudioView : SettingsPage, IDataView<SoundManager>, ITestCases
{
    /// <summary>
    /// Each case gets a SoundManager with new Preferences, so muting one doesn't alter the other.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<SoundManager>("loud", new SoundManager(new Preferences())),
        new TestCase<SoundManager>("muted", new SoundManager(new Preferences()) { IsGameVolumeMuted = true }),
    ];

    public override string DisplayName => "SettingsAudio";

    public SoundSlider GameSound { get; } = SoundSlider.Make();

    public SoundSlider UISound { get; } = SoundSlider.Make();

    /// <summary>Shows the present volumes.</summary>
    public void SetData(SoundManager sounds)
    {
        Show(GameSound, sounds.GameVolume);
        Show(UISound, sounds.UIVolume);
    }

    protected override SceneObject BuildPage() => Lines(
        Line("view.settings.sound.label.game", GameSound),
        NextLine("view.settings.sound.label.ui", UISound));

    private static void Show(SoundSlider slider, float volume)
    {
        slider.SetSliderValue(volume);
        // Mute is derived from the volume: 0.4 shows as audible, 0 as muted.
        slider.SetMuteToggle(volume <= 0);
    }
}

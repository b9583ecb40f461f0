using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Components;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>Changes the volumes as the sliders move. It listens to events, because a slider can move twice in a frame.</summary>
internal static class SoundSettingsFlow
{
    /// <summary>The volume of a sound that the user turns on again.</summary>
    private const float Quiet = 0.1f;

    public static async Task Execute(SettingsAudioView page, CancellationToken ct)
    {
        var sounds = SoundManager.Instance;
        Follow(page.GameSound, () => sounds.GameVolume, volume => sounds.GameVolume = volume, muted => sounds.IsGameVolumeMuted = muted);
        Follow(page.UISound, () => sounds.UIVolume, volume => sounds.UIVolume = volume, muted => sounds.IsUIVolumeMuted = muted);
        await AsyncUtil.Infinite(ct);

        void Follow(SoundSlider slider, Func<float> read, Action<float> write, Action<bool> mute)
        {
            slider.OnVolumeChanged += volume =>
            {
                if (volume > 0)
                    mute(false);
                write(volume);
                page.SetData(sounds);
            };
            slider.OnVolumeMuted += isMuted =>
            {
                mute(isMuted);
                if (isMuted)
                    write(0);
                else if (read() <= 0)
                    write(Quiet);
                page.SetData(sounds);
            };
        }
    }
}

using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Nimbrel.Sounds;

/// <summary>Plays effects by key, at the volumes that the user chose. Other classes just write <c>"ui.general.coin".PlaySound()</c>.</summary>
public sealed class SoundManager(Preferences preferences)
{
    private const string GameVolumeKey = "GameVolume";
    private const string UIVolumeKey = "UIVolume";

    /// <summary>The sound manager in use. Until the app makes its own, volumes aren't saved.</summary>
    private static readonly PerLoop<SoundManager> InUse = new(() => new SoundManager(new Preferences()));

    /// <summary>The voices of effects that must not overlap with themselves.</summary>
    private readonly Dictionary<string, Voice> sounds = [];

    public static SoundManager Instance => InUse.Current;

    public SoundEffectsContainer? SoundEffectsContainer { get; set; } = SoundEffectsContainer.Default;

    /// <summary>Sounds are off while players talk at the table.</summary>
    public bool AreSoundsAllowed { get; set; } = true;

    public bool IsGameVolumeMuted { get; set; }

    public bool IsUIVolumeMuted { get; set; }

    public float GameVolume
    {
        get => IsGameVolumeMuted || !AreSoundsAllowed ? 0 : preferences.Get(GameVolumeKey, 1f);
        set => preferences.Set(GameVolumeKey, value);
    }

    public float UIVolume
    {
        get => IsUIVolumeMuted || !AreSoundsAllowed ? 0 : preferences.Get(UIVolumeKey, 1f);
        set => preferences.Set(UIVolumeKey, value);
    }

    /// <summary>Called when the app starts. From then on, volumes are saved in these preferences.</summary>
    public static SoundManager Create(Preferences preferences) => InUse.Current = new SoundManager(preferences);

    public SoundEffectData? Play2DSoundEffect(string soundEffectKey, bool destroyOnPlayed)
    {
        if (SoundEffectsContainer is null)
            Log.Error("No SoundEffectsContainer was registered, no sound will be played.");
        else if (SoundEffectsContainer.GetSoundEffect(soundEffectKey) is { } effect)
            return Play2DSoundEffect(effect, destroyOnPlayed);
        else
            Log.Error($"No SoundEffect for key {soundEffectKey} could be found, no sound will be played.");
        return null;
    }

    /// <summary>Plays an effect. If it is "destroyed when played", it may overlap with itself; otherwise it stops its last play first.</summary>
    public SoundEffectData? Play2DSoundEffect(SoundEffect soundEffect, bool destroyOnPlayed)
    {
        if (soundEffect.Clips.Count == 0)
        {
            Log.Error($"The sound effect {soundEffect.Name} has no clips, no sound will be played.");
            return null;
        }
        if (sounds.TryGetValue(soundEffect.Name, out var player))
            player.Stop();

        var clip = soundEffect.Clips[Random.Shared.Next(soundEffect.Clips.Count)];
        var volume = Between(soundEffect.Volume) * (soundEffect.Kind == SoundKind.Game ? GameVolume : UIVolume);
        var pitch = Between(soundEffect.Pitch);
        var voice = GameLoop.Current.Sound.Play(clip, volume, pitch);
        if (!destroyOnPlayed || player is not null)
            sounds[soundEffect.Name] = voice;
        return new SoundEffectData(clip.Name, clip.Length, volume, pitch);
    }

    private static float Between((float Min, float Max) range) => float.Lerp(range.Min, range.Max, Random.Shared.NextSingle());
}

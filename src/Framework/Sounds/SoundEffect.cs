using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Nimbrel.Sounds;

/// <summary>Which of the two volumes a sound follows.</summary>
public enum SoundKind
{
    Game,
    UI,
}

/// <summary>A sound effect: one of its clips at random, each time a little different if its ranges say so.</summary>
public sealed record SoundEffect(string Name, SoundKind Kind, params IReadOnlyList<Clip> Clips)
{
    public (float Min, float Max) Volume { get; init; } = (1, 1);

    public (float Min, float Max) Pitch { get; init; } = (1, 1);
}

/// <summary>The sound that was played.</summary>
public readonly record struct SoundEffectData(string ClipName, float Duration, float Volume, float Pitch);

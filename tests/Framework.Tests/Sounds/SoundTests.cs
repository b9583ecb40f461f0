/*
 * Plays effects through the test loop's sound mixer and checks their volume, their overlap and
 * what happens when nothing can be played. The constructor creates the SoundManager with empty
 * preferences before each test, so volumes set by one test do not reach the next. Reading from
 * Loop.Sound is what moves the playing voices on.
 */
using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Sounds;

namespace Tavorin.Nimbrel.Tests.Sounds;

public sealed class SoundTests : LoopTest
{
    /// <summary>
    /// Both numbers of Volume are the same, so a test can expect one exact volume.
    /// </summary>
    private static readonly SoundEffect Effect = new("test", SoundKind.Game, new Clip("click", new float[48000])) { Volume = (0.8f, 0.8f) };

    private readonly SoundManager sounds;

    public SoundTests() => sounds = SoundManager.Create(new Preferences());

    [Fact]
    public void Effects_follow_the_stored_volume_of_their_kind()
    {
        Assert.Equal(0.8f, Effect.PlaySound()!.Value.Volume);
        sounds.GameVolume = 0.5f;
        // The effect's 0.8 times the game volume of 0.5. The UI kind below has its own volume and
        // stays at 0.8.
        Assert.Equal(0.4f, Effect.PlaySound()!.Value.Volume);
        Assert.Equal(0.8f, (Effect with { Kind = SoundKind.UI }).PlaySound()!.Value.Volume);

        sounds.IsGameVolumeMuted = true;
        Assert.Equal(0, sounds.GameVolume);
        sounds.IsGameVolumeMuted = false;
        // Muting reads as 0 but keeps the stored volume, which returns afterwards.
        Assert.Equal(0.5f, sounds.GameVolume);
        sounds.AreSoundsAllowed = false;
        Assert.Equal(0, sounds.UIVolume);

        // A muted effect leaves a sleeping loudspeaker alone.
        Loop.Sound.Clear();
        Effect.PlaySound();
        Assert.False(Loop.Sound.HasSound);
    }

    [Theory]
    [InlineData(true, 2)]
    [InlineData(false, 1)]
    public void An_effect_overlaps_with_itself_or_starts_again(bool destroyOnPlayed, int voices)
    {
        Effect.PlaySound(destroyOnPlayed);
        // Moves the first voice on before the second play. The two reads take 14400 samples, fewer
        // than the clip's 48000, so the first voice has not run out when the voices are counted.
        Loop.Sound.Read(new float[9600]);
        Effect.PlaySound(destroyOnPlayed);
        Loop.Sound.Read(new float[4800]);
        Assert.Equal(voices, Loop.Sound.VoiceCount);
    }

    [Fact]
    public void A_sound_that_cannot_be_played_is_only_logged()
    {
        // Returns null and does not throw, so a missing sound cannot stop the game.
        Assert.Null("no.such.key".PlaySound());
        Assert.Null((Effect with { Clips = [] }).PlaySound());
        Assert.Contains("No SoundEffect for key no.such.key could be found, no sound will be played.", Logged);
        Assert.Contains(Logged, line => line.Contains("has no clips"));
    }

    [Fact]
    public void The_app_has_a_sound_for_every_key_that_its_code_plays()
    {
        // A missing key would show up only as a logged line while playing, so the keys are looked
        // up here.
        string[] keys =
        [
            "ui.general.press_button", "ui.game_view.hide_scoreboard", "game.general.deal_card", "game.general.play_card",
        ];
        Assert.All(keys, key => Assert.NotNull(SoundEffectsContainer.Default.GetSoundEffect(key)));
    }
}

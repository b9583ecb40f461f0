/*
 * Keeps a list of keyed sound effects, which SoundManager searches whenever it is asked to play a
 * key. The built-in list is made on first use and then kept, so managers that start with it share
 * the same effects.
 */
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Nimbrel.Sounds;

/// <summary>Effects by key. If two have the same key, the first one is played.</summary>
public sealed class SoundEffectsContainer(params (string Key, SoundEffect Effect)[] effects)
{
    /// <summary>The app's own sounds.</summary>
    public static SoundEffectsContainer Default => field ??= new(
        ("ui.general.press_button", new("press", SoundKind.UI, Tones.Press) { Volume = (0.5f, 0.5f) }),
        ("ui.general.message", new("message", SoundKind.UI, Tones.Message)),
        ("ui.general.coin", new("coin", SoundKind.UI, Tones.Coin)),
        ("ui.game_view.hide_scoreboard", new("hide scoreboard", SoundKind.UI, Tones.CardSlide)),
        ("game.general.deal_card", new("deal", SoundKind.Game, Tones.Deal) { Volume = (0.45f, 0.65f), Pitch = (0.94f, 1.06f) }),
        ("game.general.play_card", new("play", SoundKind.Game, Tones.CardSnap) { Volume = (0.8f, 1), Pitch = (0.95f, 1.05f) }),
        ("game.general.win", new("win", SoundKind.Game, Tones.Win)),
        ("game.general.lose", new("lose", SoundKind.Game, Tones.Lose)));

    /// <summary>
    /// Without a match, FirstOrDefault gives an empty tuple whose Effect is null, which
    /// SoundManager logs as an error. Case counts: "UI.General.Coin" doesn't find
    /// "ui.general.coin".
    /// </summary>
    public SoundEffect? GetSoundEffect(string key) =>
        effects.FirstOrDefault(entry => string.Equals(entry.Key, key, StringComparison.Ordinal)).Effect;
}

using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;

namespace Tavorin.Nimbrel.Sounds;

/// <summary>One-line sounds, and elements that sound by themselves: <c>Button("btn.ok").Sounds("ui.general.coin")</c>.</summary>
public static class SoundExtensions
{
    public static SoundEffectData? PlaySound(this string key, bool destroyOnPlayed = true) =>
        SoundManager.Instance.Play2DSoundEffect(key, destroyOnPlayed);

    public static SoundEffectData? PlaySound(this SoundEffect soundEffect, bool destroyOnPlayed = true) =>
        SoundManager.Instance.Play2DSoundEffect(soundEffect, destroyOnPlayed);

    public static T Sounds<T>(this T button, string? key)
        where T : IButton
    {
        button.Clicked += () => Play(key);
        return button;
    }

    /// <summary>Sounds when the pointer lets the slider go.</summary>
    public static Slider Sounds(this Slider slider, string? key)
    {
        slider.LetGo += _ => Play(key);
        return slider;
    }

    public static Toggle Sounds(this Toggle toggle, string? keyOn, string? keyOff)
    {
        toggle.Changed += on => Play(on ? keyOn : keyOff);
        return toggle;
    }

    /// <summary>Sounds when the screen begins to come or go.</summary>
    public static View Sounds(this View view, string? showKey, string? hideKey)
    {
        view.OnVisualShow += () => Play(showKey);
        view.OnVisualHide += () => Play(hideKey);
        return view;
    }

    /// <summary>Sounds when the element begins to come or go, unless it does so at once.</summary>
    public static UiItemBase Sounds(this UiItemBase item, string? showKey, string? hideKey)
    {
        item.OnShow += () => Play(showKey);
        item.OnHide += () => Play(hideKey);
        return item;
    }

    private static void Play(string? key)
    {
        if (!string.IsNullOrEmpty(key))
            key.PlaySound();
    }
}

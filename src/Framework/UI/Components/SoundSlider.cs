using Tavorin.Nimbrel.Events;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>A volume slider with a mute button. It only raises events; the screen that uses it changes the volume.</summary>
public sealed class SoundSlider : Component
{
    private readonly Slider slider = Slider();
    private readonly ExtendedToggle muteToggle = ExtendedToggle.Make(Icons.Mute, Icons.Sound, Theme.Warn);

    public event Action<float>? OnVolumeChanged;

    public event Action<bool>? OnVolumeMuted;

    public static SoundSlider Make() => Row(spacing: 8).Add(new SoundSlider());

    public void SetSliderValue(float value) => slider.Value = value;

    public void SetMuteToggle(bool muted) => muteToggle.Toggle.IsOn = muted;

    public Task<float> ChangeVolume(CancellationToken ct) =>
        NextEvent.Value<float>(this, handler => slider.Changed += handler, handler => slider.Changed -= handler, ct);

    public Task<bool> ToggleMute(CancellationToken ct) =>
        NextEvent.Value<bool>(this, handler => muteToggle.Toggle.Changed += handler, handler => muteToggle.Toggle.Changed -= handler, ct);

    protected override void Created()
    {
        var percent = Label(TextStyle.Note).OnOneLine().Width(44);
        percent.Object.Add(new LabeledSlider(slider));
        Object.With(muteToggle, slider, percent);

        slider.Changed += value =>
        {
            OnVolumeChanged?.Invoke(value);
            if (value > 0)
                OnVolumeMuted?.Invoke(false);
        };
        muteToggle.Toggle.Changed += muted =>
        {
            // If the slider agrees already, there is nothing to report: at 0 the sound is off, above 0 it is on.
            if (muted == slider.Value > 0)
                OnVolumeMuted?.Invoke(muted);
        };
    }
}

/// <summary>Makes a label show the value of a slider, in percent.</summary>
public sealed class LabeledSlider(Slider slider) : Component
{
    protected override void Created()
    {
        slider.Changed += Show;
        Show(slider.Value);
    }

    protected override void Destroyed() => slider.Changed -= Show;

    private void Show(float value) => Object.Get<Label>()!.Text = $"{(int)(value / slider.Max * 100)}%";
}

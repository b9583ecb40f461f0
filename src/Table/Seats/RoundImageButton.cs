using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>A round button with an icon or a picture. After a use, it can be disabled for a while.</summary>
public sealed class RoundImageButton(SceneObject content) : Component
{
    public const float Diameter = 46;

    private readonly Box ground = new() { Fill = Theme.Plate.Fade(0.95f), Radius = Diameter / 2, Shadow = Shadow.Soft };
    private readonly Clock rest = new SceneObject("rest").Filling(2).Add(new Clock());

    public Button Button { get; } = new() { Colors = StateColors.Default with { Disabled = new(0.8f, 0.8f, 0.8f) } };

    public static RoundImageButton Make(SceneObject content, Action clicked)
    {
        var button = new SceneObject(content.Name).Add(new RoundImageButton(content));
        button.Button.Clicked += clicked;
        return button;
    }

    public void SetBackgroundColor(Color color) => ground.Fill = color;

    public bool IsResting => rest.Part > 0;

    /// <summary>Disables the button for some seconds. A line around it shows the time left.</summary>
    public void Cooldown(float seconds)
    {
        Button.Interactable = false;
        rest.Part = 1;
        Tween.To(rest, clock => clock.Part, (clock, part) => clock.Part = part, 0, seconds)
            .With(Ease.Linear)
            .Then(() => Button.Interactable = true);
    }

    protected override void Created()
    {
        Object.Size = new(Diameter);
        Object.Add(ground);
        Object.With(content.Centred(), rest);
        Object.Add(Button);
    }

    /// <summary>The line that shows the time left: a part of a circle that ends at the top.</summary>
    private sealed class Clock : Graphic
    {
        public float Part { get; set => Set(ref field, value); }

        protected override void Draw(Painter painter, SKRect box)
        {
            if (Part > 0)
                painter.Canvas.DrawArc(box, -90, -360 * Part, useCenter: false, painter.Stroke(Theme.Accent, 3.5f));
        }
    }
}

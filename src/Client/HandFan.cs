using System.Numerics;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Client;

internal sealed class HandFan : Component, IUpdated
{
    public bool Waving { get; set; }

    protected override void Created()
    {
        for (var i = 0; i < 13; i++)
        {
            var card = new SceneObject($"card {i}", Object) { Size = new(122, 172) };
            card.Add(new Box { Fill = "#FDFBF6", Radius = 12, BorderWidth = 1, BorderColor = "#10201E" });
            card.Add<FanCard>();
        }
        Update();
    }

    public void Update()
    {
        for (var i = 0; i < Object.Children.Count; i++)
        {
            var card = Object.Children[i];
            var angle = (i - 6) * -1.4f;
            if (Waving)
                angle += MathF.Sin((float)Clock.Time * 3);
            card.Rotation = angle;
            var lift = card.Get<FanCard>()!.Lifted ? 30 : 0;
            card.Position = new Vector2((i - 6) * 60f, 90 - (MathF.Abs(i - 6) * 3) + lift);
        }
    }
}

internal sealed class FanCard : Nimbrel.Engine.Input.PointerTarget
{
    public bool Lifted { get; private set; }

    protected override void PointerEntered() => Lifted = true;

    protected override void PointerLeft() => Lifted = false;
}

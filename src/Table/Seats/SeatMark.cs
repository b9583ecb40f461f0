using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The reasons for which a player may keep the others waiting.</summary>
public enum SeatTrouble
{
    None,
    HighPing,
    PingSpikes,
    HighPingWithSpikes,
    Away,
}

/// <summary>A badge on a seat for one connection problem at a time. The old badge disappears before a new one is shown.</summary>
public sealed class SeatMark : Component
{
    private const float Size = 32;

    private static readonly Dictionary<SeatTrouble, (IconShape Icon, Color Color)> Signs = new()
    {
        [SeatTrouble.HighPing] = (new("slow", "M7 4H17M7 20H17M8.5 4C8.5 10 15.5 14 15.5 20M15.5 4C15.5 10 8.5 14 8.5 20"), Theme.Accent),
        [SeatTrouble.PingSpikes] = (new("unsteady", "M2.5 13H7L10 5L14 19L17 11H21.5"), Theme.Accent),
        [SeatTrouble.HighPingWithSpikes] = (Icons.Warning, "#FF7A6B"),
        [SeatTrouble.Away] = (new("away", "M19.5 14.5A8 8 0 1 1 9.5 4.5A6.5 6.5 0 0 0 19.5 14.5Z"), "#BFD4FF"),
    };

    private readonly IconPicture icon = Icon(Icons.Clock, size: 21).Centred();
    private readonly UiItem badge = new() { UiAnimation = UiAnimation.Scale().Lasting(0.2f, Ease.OutBack) };
    private SeatTrouble wanted;
    private bool isChanging;

    /// <summary>The problem that the badge shows, or has shown last.</summary>
    public SeatTrouble Shown { get; private set; }

    public void Show(SeatTrouble trouble)
    {
        wanted = trouble;
        if (!isChanging)
            Change().Forget();
    }

    protected override void Created()
    {
        var ground = new SceneObject("badge") { Size = new(Size) }.With(icon);
        ground.Add(new Box { Fill = Theme.Plate.Fade(1), Radius = Size, BorderWidth = 1.5f, BorderColor = Color.White.Fade(0.25f) });
        Object.With(ground);
        ground.Add(badge).SetInstantVisibility(false);
    }

    private async Task Change()
    {
        isChanging = true;
        while (Shown != wanted)
        {
            await badge.Hide(Lifetime);
            Shown = wanted;
            if (!Signs.TryGetValue(Shown, out var sign))
                continue;
            (icon.Icon, icon.Color) = sign;
            await badge.Show(Lifetime);
        }
        isChanging = false;
    }
}

using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Shows that an offer ends soon, with a clock and the time that is left in turns.</summary>
internal sealed partial class TimerTag : Component, IDataView<DateTime>
{
    private const float Size = 28;
    private const double SwapSeconds = 1;

    /// <summary>With this many whole days left, or fewer, the tag has the colour of a warning.</summary>
    private const int UrgentDays = 1;

    private readonly Box ground = new() { Radius = Size / 2 };
    private readonly IconPicture icon = Icon(Icons.Clock, size: 18);
    private readonly Label time = Plain(TextStyle.Note with { Color = Theme.Text, Weight = FontWeight.Bold });
    private DateTime end;

    public static TimerTag Make()
    {
        var tag = Bar(padding: new Insets(9, 0)).Named("time").Height(Size);
        tag.Get<Box>()!.Enabled = false;
        tag.GetOrAdd<LayoutItem>().MinWidth = Size;
        return tag.Add(new TimerTag());
    }

    /// <param name="data">When the offer ends.</param>
    public void SetData(DateTime data)
    {
        end = data;
        UpdateTexts();
    }

    /// <summary>Shows the clock, and ends a swap that is under way.</summary>
    public void ShowIcon()
    {
        Object.StopTweens();
        Object.Scale = Vector2.One;
        icon.Shown();
        time.Hidden();
    }

    /// <summary>Shows the time in place of the clock, or the other way round.</summary>
    public void Swap() => new Sequence()
        .Append(Object.ScaleXTo(0, SwapSeconds / 2))
        .Call(() =>
        {
            UpdateTexts();
            icon.ShownIf(!icon.Object.Active);
            time.ShownIf(!time.Object.Active);
        })
        .Append(Object.ScaleXTo(1, SwapSeconds / 2));

    protected override void Created()
    {
        Object.Add(ground);
        Object.With(icon, time);
        ShowIcon();
    }

    private void UpdateTexts()
    {
        var left = end - Clock.UtcNow.UtcDateTime;
        var isUrgent = left.Days <= UrgentDays;
        ground.Fill = isUrgent ? Theme.Warn : Theme.OtherTeam;
        icon.Color = time.Color = isUrgent ? Theme.Text : Theme.Ink;
        time.SetPlain(OfferTime.Short(left));
    }
}

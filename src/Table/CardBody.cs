using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table;

/// <summary>The visible part of a card: one of its sides, with its shadow or glow. It turns over, dims and rises.</summary>
internal sealed class CardBody : Component
{
    private const double HalfFlipSeconds = 0.3;
    private const double ReactionSeconds = 0.15;

    /// <summary>How far a card rises under the pointer, as a part of its height.</summary>
    private const float Rise = 0.07f;

    private static readonly Color Unplayable = "#8FA39B";

    private Sprite picture = null!;
    private Sprite? band;
    private CardSide? front;
    private CardSide? back;
    private CardSide? seen;
    private Tween? flip;
    private bool showsFront;
    private bool isFaceSeen;
    private bool isDimmed;
    private bool isRisen;
    private bool isCovered;

    /// <summary>Raised when the card has turned over.</summary>
    public event Action? OnTurned;

    public bool IsTurning => flip is { IsRunning: true };

    /// <summary>Only the front is dimmed: a hidden card doesn't tell whether it can be played.</summary>
    private Color Tint => isDimmed && isFaceSeen ? Unplayable : Color.White;

    public CardHalo? Halo
    {
        get;
        set
        {
            field = value;
            picture.Artwork = seen?.With(value);
        }
    }

    /// <summary>Whether another card covers all but the upper edge.</summary>
    public bool IsCovered
    {
        set
        {
            if (value == isCovered)
                return;
            isCovered = value;
            ChangeSide();
        }
    }

    public Color Band
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            band ??= new SceneObject("band", Object).Fill().Add(new Sprite { Artwork = Artworks.Band });
            band.Color = value;
        }
    } = Color.Clear;

    /// <summary>
    /// Shows the front or the back. If the card shows the other side now, it turns over; a turn that is still running is completed first.
    /// </summary>
    public void Show(bool isFront, CardSide? front, CardSide back)
    {
        this.back = back;
        // A card that becomes hidden shows its old face until it has turned over.
        if (isFront)
            this.front = front;
        // While a card turns, the running turn changes its side.
        if (!IsTurning)
            ChangeSide();
        if (showsFront == isFront)
            return;
        flip?.Complete();
        showsFront = isFront;
        flip = new Sequence()
            .Append(Object.ScaleXTo(0, HalfFlipSeconds).With(Ease.InSine))
            .Call(ChangeSide)
            .Append(Object.ScaleXTo(1, HalfFlipSeconds).With(Ease.OutSine))
            .Then(ChangeSide)
            .Then(() => OnTurned?.Invoke());
    }

    /// <summary>Shows the back without a turn.</summary>
    public void LayFaceDown()
    {
        flip?.Complete();
        showsFront = false;
        ChangeSide();
    }

    public void Dim(bool dimmed)
    {
        if (dimmed == isDimmed)
            return;
        isDimmed = dimmed;
        picture.StopTweens(Property.Color);
        picture.TintTo(Tint, ReactionSeconds);
    }

    public void RiseUp(bool risen)
    {
        if (risen == isRisen)
            return;
        isRisen = risen;
        Object.StopTweens(Property.Position);
        Object.GlideTo(new(0, risen ? Rise * Object.Height : 0), ReactionSeconds);
    }

    protected override void Created() => picture = Object.Add<Sprite>();

    private void ChangeSide()
    {
        var face = showsFront ? front : null;
        var side = face ?? back;
        seen = (isCovered ? side?.Covered : null) ?? side;
        Halo = Halo;
        if (isFaceSeen == face is not null)
            return;
        isFaceSeen = !isFaceSeen;
        picture.StopTweens(Property.Color);
        picture.Color = Tint;
    }
}

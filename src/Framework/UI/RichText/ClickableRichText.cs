using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Text;
using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.UI.RichText;

/// <summary>Makes the links of the label beside it answer, whoever wrote them.</summary>
public sealed class ClickableRichText : PointerTarget
{
    /// <summary>Raised with the id of a tapped link.</summary>
    public event Action<string>? OnClicked;

    /// <summary>The id of the next link that is tapped.</summary>
    public Task<string> PressLink(CancellationToken ct) => PressLink(null, ct);

    public Task WaitForLinkIdPressed(string id, CancellationToken ct) => PressLink(pressed => pressed == id, ct);

    /// <summary>Beside its links a text is no more than a text: what lies behind takes the press.</summary>
    public override bool Covers(Vector2 point) => LinkAt(Object.ToWorld(point)) is not null;

    protected override void Tapped(PointerEvent pointer)
    {
        if (LinkAt(pointer.Position) is { } id)
            OnClicked?.Invoke(id);
    }

    private string? LinkAt(Vector2 place) => Object.Get<Label>()?.LinkAt(place);

    private Task<string> PressLink(Func<string, bool>? wanted, CancellationToken ct) =>
        NextEvent.Value<string>(handler => OnClicked += handler, handler => OnClicked -= handler, ct, wanted);
}

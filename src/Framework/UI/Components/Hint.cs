using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Belongs to a part of the screen of which there is more to know than it shows. A <see cref="RestNote"/> says it.</summary>
public sealed class Hint : PointerTarget
{
    /// <summary>As they stand: no key, and without markup.</summary>
    public string Words { get; set; } = "";

    /// <summary>The hint of a part, also while the pointer rests on a button in it.</summary>
    public static (SceneObject Part, string Words)? Find(PointerTarget met) =>
        met.Object.FindAbove<Hint>() is { Words.Length: > 0 } hint ? (hint.Object, Label.Escape(hint.Words)) : null;
}

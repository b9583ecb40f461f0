namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Keeps presses from what lies behind, and does nothing with them.</summary>
public sealed class PressBlocker : PointerTarget;

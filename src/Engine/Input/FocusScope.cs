namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Keeps the keys within this part of a screen while it is shown, such as a board that covers the table.</summary>
public sealed class FocusScope : Component;

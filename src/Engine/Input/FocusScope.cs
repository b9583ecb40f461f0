namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>While this part of a screen is there, Tab stays within it: a board that veils what lies behind.</summary>
public sealed class FocusScope : Component;

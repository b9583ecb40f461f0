namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Lets Tab go on from this screen to the one below it, such as from the header to the page.</summary>
public sealed class FocusPassage : Component;

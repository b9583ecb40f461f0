namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Tab goes on from this screen to the one below, which stays in sight: the header above a page.</summary>
public sealed class FocusPassage : Component;

namespace Tavorin.Nimbrel.Views.Components;

/// <summary>Marks a part of a screen that the screen hides while it loads its content.</summary>
public sealed class HideWhileLoadingTag : Component;

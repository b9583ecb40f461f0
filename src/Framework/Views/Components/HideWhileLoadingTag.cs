namespace Tavorin.Nimbrel.Views.Components;

/// <summary>Marks what its screen keeps hidden until all content has loaded.</summary>
public sealed class HideWhileLoadingTag : Component;

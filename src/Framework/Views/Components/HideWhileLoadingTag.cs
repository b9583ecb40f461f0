namespace Tavorin.Nimbrel.Views.Components;

/// <summary>Marks an object that its screen hides until all content has loaded.</summary>
public sealed class HideWhileLoadingTag : Component;

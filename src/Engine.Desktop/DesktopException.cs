namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>This machine lacks something that a window needs. The message is shown to the user.</summary>
public sealed class DesktopException(string message) : Exception(message);

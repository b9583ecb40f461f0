namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The machine has not what a window needs; the message says so to the person.</summary>
public sealed class DesktopException(string message) : Exception(message);

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>The weights of the app's font, numbered as fonts number them.</summary>
public enum FontWeight
{
    Regular = 400,
    SemiBold = 600,
    Bold = 700,
    ExtraBold = 800,
}

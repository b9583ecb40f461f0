namespace Tavorin.Nimbrel.Variables;

/// <summary>A value that many elements share, such as a theme colour. It isn't saved: the app always starts with the default.</summary>
public sealed class BaseVariable<T>(T defaultValue)
{
    public T CurrentValue { get; set; } = defaultValue;
}

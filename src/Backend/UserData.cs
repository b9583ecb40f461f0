namespace Tavorin.Zorvik.Backend;

/// <summary>Names one player of an online game.</summary>
public readonly record struct UserData(string UserName, string UserID);

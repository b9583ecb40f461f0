namespace Tavorin.Zorvik.Backend;

/// <summary>The name and the id of a player in an online game.</summary>
public readonly record struct UserData(string UserName, string UserID);

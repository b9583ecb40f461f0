namespace Tavorin.Zorvik.Backend.Client;

/// <summary>A good answer, with all that came along.</summary>
public sealed record ApiResponse<T>(int StatusCode, IReadOnlyDictionary<string, string> Headers, T? Data);

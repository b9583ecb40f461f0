namespace Tavorin.Zorvik.Backend.Client;

/// <summary>A successful answer with its status and headers.</summary>
public sealed record ApiResponse<T>(int StatusCode, IReadOnlyDictionary<string, string> Headers, T? Data);

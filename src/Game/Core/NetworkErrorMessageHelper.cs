using System.Text.Json;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The codes and texts of all network errors. Game server and devices read the same file, so only a code has to travel.</summary>
public sealed class NetworkErrorMessageHelper
{
    private const string FileName = "ErrorCodes.json";

    private static readonly JsonSerializerOptions AnyCase = new() { PropertyNameCaseInsensitive = true };

    private readonly NetworkErrorData[] errors;
    private readonly Dictionary<NetworkErrorType, NetworkErrorData> networkErrors;

    static NetworkErrorMessageHelper() => Packaged.Register(typeof(NetworkErrorMessageHelper).Assembly);

    public NetworkErrorMessageHelper()
        : this(Packaged.Text(FileName))
    {
    }

    /// <summary>Reads other errors than the packaged ones. Each type may come only once.</summary>
    public NetworkErrorMessageHelper(string json)
    {
        errors = JsonSerializer.Deserialize<Errors>(json, AnyCase)?.NetworkErrors ?? throw new JsonException($"{FileName} holds no errors.");
        networkErrors = errors.ToDictionary(error => error.NetworkErrorType);
    }

    /// <summary>The record of an error, or that of "undefined" if it has none.</summary>
    public NetworkErrorData GetErrorData(NetworkErrorType errorType) =>
        networkErrors.GetValueOrDefault(errorType) ?? networkErrors[NetworkErrorType.Undefined];

    /// <summary>The first record with a code, or that of "undefined".</summary>
    public NetworkErrorData GetErrorData(int code) =>
        errors.FirstOrDefault(error => error.Code == code) ?? networkErrors[NetworkErrorType.Undefined];

    public int GetErrorCode(NetworkErrorType errorType) => GetErrorData(errorType).Code;

    private sealed record Errors(NetworkErrorData[] NetworkErrors);
}

namespace Tavorin.Nimbrel.Services;

/// <summary>A call to the backend that failed.</summary>
/// <param name="errorCode">The reply's HTTP status; 0 when there was no reply.</param>
/// <param name="message">Names the call and holds the reply's text.</param>
/// <param name="errorContent">The backend's own record of the error, if it sent one, else the reply's text.</param>
public class ApiException(int errorCode, string message, object? errorContent = null) : Exception(message)
{
    public int ErrorCode => errorCode;

    public object? ErrorContent => errorContent;

    /// <summary>The backend's word for the error, such as "EMAIL_IN_USE"; null if it sent none.</summary>
    public string? Error => (errorContent as ServiceExceptionDTO)?.Error;
}

/// <summary>The backend's record of an error.</summary>
public sealed record ServiceExceptionDTO(string? Error, string? Message = null);

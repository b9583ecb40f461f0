using System.Text;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>
/// Sends requests to a backend: <c>await client.Call(UserApi.GetUserPublicProfile.With(userId))</c>. The caller
/// continues on its own thread. A call can't be cancelled, but it fails after 30 seconds without an answer.
/// </summary>
public sealed partial class ApiClient(Configuration configuration, Web web)
{
    /// <summary>The bytes from which a body counts as large.</summary>
    private const int LargeBody = 50_000;

    private readonly ServiceInvoker invoker = new(web);

    /// <summary>Raised with each answer, also a refusal, since both show that the backend can be reached.</summary>
    public event Action<ZorvikRestResponse>? OnAnswered;

    public Configuration Configuration => configuration;

    /// <summary>
    /// Decides which replies are failures. It can be replaced, such as to watch all replies. Without one, an error is returned as an answer.
    /// </summary>
    /// <exception cref="InvalidOperationException">Several factories were combined, so it isn't clear which one decides.</exception>
    public ExceptionFactory? ExceptionFactory
    {
        get => field is null || field.HasSingleTarget
            ? field
            : throw new InvalidOperationException("Multicast delegate for ExceptionFactory is unsupported.");
        set;
    } = DefaultExceptionFactory;

    /// <summary>Every error status is a failure, with the backend's own record of the error if it sent one.</summary>
    public static ApiException? DefaultExceptionFactory(string methodName, ZorvikRestResponse response) => response.StatusCode < 300
        ? null
        : new ApiException(response.StatusCode, $"Error calling {methodName}: {response.Content}", ErrorIn(response));

    /// <summary>Sends a request and waits for its result. Every error, also a missing argument, makes the task fail.</summary>
    /// <exception cref="ApiException">The backend refused and said why, or its answer can't be understood.</exception>
    /// <exception cref="HttpRequestException">There was no answer, or an error status without a reason.</exception>
    public async Task<TResult> Call<TResult>(IRequest<TResult> request)
    {
        var response = await CallWithHttpInfo(request);
        return response.Data is not null || request.Operation.Route.ResultIsOptional
            ? response.Data!
            : throw new ApiException(500, $"Error calling {request.Operation.Route.Name}: the answer is empty");
    }

    /// <summary>The same as <see cref="Call"/>, but it also returns the status and the headers, and accepts an empty answer.</summary>
    public Task<ApiResponse<TResult>> CallWithHttpInfo<TResult>(IRequest<TResult> request) => Perform(request, blocking: false);

    /// <summary>Blocks the thread until there is an answer. Only for the last report of an app that is about to close.</summary>
    /// <exception cref="ApiException">There was no good answer.</exception>
    public ApiResponse<TResult> CallBlocking<TResult>(IRequest<TResult> request) =>
        Perform(request, blocking: true).GetAwaiter().GetResult();

    private async Task<ApiResponse<TResult>> Perform<TResult>(IRequest<TResult> request, bool blocking)
    {
        var (operation, arguments) = (request.Operation, request.Arguments);
        if (operation.MissingIn(arguments) is { } missing)
            throw new ApiException(400, $"Missing required parameter '{missing}' when calling {operation}");
        var body = RequestBody.Of(operation.Body is null ? null : arguments[^1], operation.Route.EmptyBody);

        var reply = await WithToken(operation.Route.Authorization, blocking, async () =>
        {
            // The log shows the path without its arguments, since one may be a user's e-mail address.
            if (!operation.Route.IsRoutine)
                Log.Info($"[ServiceInvoker] Calling '{configuration.BasePath}{operation.Route.Path}'", category: "Requests");
            using var message = Message(operation.Route, operation.PathWith(arguments) + request.Query, body);
            return blocking ? invoker.InvokeServiceSync(message) : await invoker.InvokeServiceAsync(message);
        });
        // After a blocking call, the app closes.
        if (!blocking)
            OnAnswered?.Invoke(reply);
        return ExceptionFactory?.Invoke(operation.Route.Name, reply) is { } failure
            ? throw failure
            : new ApiResponse<TResult>(reply.StatusCode, reply.Headers, (TResult?)Read(reply, typeof(TResult)));
    }

    private HttpRequestMessage Message(Route route, string path, RequestBody body)
    {
        var headers = new Dictionary<string, string>(configuration.DefaultHeader);
        if (route.Accept is { } accept)
            headers.Add("Accept", accept);
        if (HasToken)
            headers["Authorization"] = $"Bearer {configuration.AccessToken}";
        else if (route.Authorization.HasFlag(Authorization.Basic) && (configuration.Username + configuration.Password).Length > 0)
        {
            var credentials = Encoding.UTF8.GetBytes($"{configuration.Username}:{configuration.Password}");
            headers["Authorization"] = $"Basic {Convert.ToBase64String(credentials)}";
        }

        // The content type can only be set on a body, so every request has one, which may be empty.
        var message = new HttpRequestMessage(route.Method, configuration.BasePath + path) { Content = new ByteArrayContent(body.Bytes) };
        message.Content.Headers.TryAddWithoutValidation("Content-Type", body.ContentType);
        // The backend can refuse a large picture before its body is sent.
        message.Headers.ExpectContinue = body.Bytes.Length > LargeBody;
        foreach (var (name, value) in headers)
            message.Headers.TryAddWithoutValidation(name, value);
        return message;
    }

    private static object? Read(ZorvikRestResponse reply, Type type)
    {
        if (type == typeof(Nothing))
            return default(Nothing);
        try
        {
            return reply.RawBytes.Length == 0 ? null : RecordJson.Read(reply.RawBytes, type);
        }
        catch (JsonException error)
        {
            throw new ApiException(500, error.Message);
        }
    }

    /// <summary>The backend's own record of the error; if it sent none, the text of the reply.</summary>
    private static object ErrorIn(ZorvikRestResponse reply)
    {
        try
        {
            if (reply.StatusCode is 401 or 409 && RecordJson.Read(reply.RawBytes, typeof(ServiceExceptionDTO)) is { } error)
                return error;
        }
        catch (JsonException)
        {
            // A proxy between the app and the backend has refused, and answered with its own text.
        }
        return reply.Content;
    }
}

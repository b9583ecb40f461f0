using System.Text;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>
/// Speaks to a backend: <c>await client.Call(UserApi.GetUserPublicProfile.With(userId))</c>. Whoever awaits an answer goes on
/// where they were, as after any other wait. A call can't be cancelled, but it ends after 30 seconds.
/// </summary>
public sealed partial class ApiClient(Configuration configuration, Web web)
{
    /// <summary>In bytes.</summary>
    private const int LargeBody = 50_000;

    private readonly ServiceInvoker invoker = new(web);

    /// <summary>Raised with each answer, a refusal too: the backend can be reached.</summary>
    public event Action? OnAnswered;

    public Configuration Configuration => configuration;

    /// <summary>Sends a request and waits for its result. Every failure, a missing argument too, is one of the task.</summary>
    /// <exception cref="ApiException">The backend refused and said why, or its answer can't be understood.</exception>
    /// <exception cref="HttpRequestException">There was no answer, or one that only says that something is wrong.</exception>
    public async Task<TResult> Call<TResult>(IRequest<TResult> request)
    {
        var response = await CallWithHttpInfo(request);
        return response.Data is not null || request.Operation.Route.ResultIsOptional
            ? response.Data!
            : throw new ApiException(500, $"Error calling {request.Operation.Route.Name}: the answer is empty");
    }

    /// <summary>As <see cref="Call"/>, for whoever needs the status or the headers, or can do with an empty answer.</summary>
    public Task<ApiResponse<TResult>> CallWithHttpInfo<TResult>(IRequest<TResult> request) => Perform(request, blocking: false);

    /// <summary>Blocks until there is an answer: for the last word of an app that is about to end.</summary>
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
            // An argument may be somebody's e-mail address, so the log shows the path without them.
            if (!operation.Route.IsRoutine)
                Log.Info($"[ServiceInvoker] Calling '{configuration.BasePath}{operation.Route.Path}'", category: "Requests");
            using var message = Message(operation.Route, operation.PathWith(arguments), body);
            return blocking ? invoker.InvokeServiceSync(message) : await invoker.InvokeServiceAsync(message);
        });
        OnAnswered?.Invoke();
        return reply.StatusCode < 400
            ? new ApiResponse<TResult>(reply.StatusCode, reply.Headers, (TResult?)Read(reply, typeof(TResult)))
            : throw new ApiException(reply.StatusCode, $"Error calling {operation.Route.Name}: {reply.Content}", ErrorIn(reply));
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

        // Only a body can have a content type, so every request has one, if only an empty one.
        var message = new HttpRequestMessage(route.Method, configuration.BasePath + path) { Content = new ByteArrayContent(body.Bytes) };
        message.Content.Headers.TryAddWithoutValidation("Content-Type", body.ContentType);
        // A picture that the backend refuses unread is not sent.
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

    /// <summary>The backend's own record of an error, where it sends one; else its words.</summary>
    private static object ErrorIn(ZorvikRestResponse reply)
    {
        try
        {
            if (reply.StatusCode is 401 or 409 && RecordJson.Read(reply.RawBytes, typeof(ServiceExceptionDTO)) is { } error)
                return error;
        }
        catch (JsonException)
        {
            // Something between here and the backend has refused, in words of its own.
        }
        return reply.Content;
    }
}

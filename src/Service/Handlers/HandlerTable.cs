using System.Text.Json;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>Who may send a request.</summary>
internal enum Access
{
    /// <summary>Signed-in users. If the path has a "{userId}", it must be their own.</summary>
    Owner,

    /// <summary>Signed-in users, even if the path is about another user.</summary>
    User,
    GameServer,

    /// <summary>Signed-in users as for <see cref="User"/>, and game servers, for which the user id is 0.</summary>
    UserOrGameServer,
    Everybody,
}

internal sealed class HandlerTable
{
    /// <summary>In bytes.</summary>
    private const int LongestText = 500, LongestRecord = 10_000;

    private readonly List<Handler> handlers = [];
    private readonly HashSet<Operation> slow = [];

    public void Add<TResult>(Operation<TResult> operation, Func<Call, TResult> answer, Access access = Access.Owner) =>
        Add(operation, access, (call, _) => answer(call));

    public void Add<T, TResult>(Operation<T, TResult> operation, Func<Call, T, TResult> answer, Access access = Access.Owner) =>
        Add(operation, access, (call, arguments) => answer(call, (T)arguments[0]!));

    public void Add<T1, T2, TResult>(
        Operation<T1, T2, TResult> operation, Func<Call, T1, T2, TResult> answer, Access access = Access.Owner) =>
        Add(operation, access, (call, arguments) => answer(call, (T1)arguments[0]!, (T2)arguments[1]!));

    public void Add<T1, T2, T3>(
        Operation<T1, T2, T3, Nothing> operation, Action<Call, T1, T2, T3> answer, Access access = Access.Owner) =>
        Add(operation, access, (call, arguments) => Do(() => answer(call, (T1)arguments[0]!, (T2)arguments[1]!, (T3)arguments[2]!)));

    public void Add(Operation<Nothing> operation, Action<Call> answer, Access access = Access.Owner) =>
        Add(operation, access, (call, _) => Do(() => answer(call)));

    public void Add<T>(Operation<T, Nothing> operation, Action<Call, T> answer, Access access = Access.Owner) =>
        Add(operation, access, (call, arguments) => Do(() => answer(call, (T)arguments[0]!)));

    public void Add<T1, T2>(Operation<T1, T2, Nothing> operation, Action<Call, T1, T2> answer, Access access = Access.Owner) =>
        Add(operation, access, (call, arguments) => Do(() => answer(call, (T1)arguments[0]!, (T2)arguments[1]!)));

    /// <summary>Names the operations that take long. Only a few of these are carried out at a time.</summary>
    public void TakeTurns(params IEnumerable<Operation> operations) => slow.UnionWith(operations);

    /// <summary>Finds the handler of a request; null if there is none.</summary>
    public Errand? Find(Request request)
    {
        foreach (var handler in handlers)
        {
            if (handler.Operation.Route.Method == request.Method && handler.Operation.ArgumentsIn(request.Target) is { } arguments)
                return new Errand(handler, arguments, slow.Contains(handler.Operation));
        }
        return null;
    }

    private static object? Body(Operation operation, Request request)
    {
        if (operation.Body != typeof(InlineObjectDTO) && operation != AppApi.AppErrorLog)
            CheckLengths(request.Body);
        var body = request.Body.Length == 0 ? null
            : operation.Body == typeof(InlineObjectDTO) ? Form.Read(request)
            : RecordJson.Read(request.Body, operation.Body!);
        return body ?? (operation.Route.BodyIsOptional ? null : throw new FormatException($"{operation} needs a body."));
    }

    /// <summary>Refuses long texts, because they are stored, and sent to other users again and again.</summary>
    private static void CheckLengths(byte[] record)
    {
        if (record.Length > LongestRecord)
            throw Refusal.Invalid("record");
        var reader = new Utf8JsonReader(record);
        while (record.Length > LongestText && reader.Read())
        {
            if (reader.TokenType is JsonTokenType.String or JsonTokenType.PropertyName && reader.ValueSpan.Length > LongestText)
                throw Refusal.Invalid("text");
        }
    }

    private static object? Do(Action answer)
    {
        answer();
        return null;
    }

    private void Add(Operation operation, Access access, Func<Call, IReadOnlyList<object?>, object?> answer) =>
        handlers.Add(new Handler(operation, access, answer));

    /// <summary>The operation that a request asks for, with its arguments.</summary>
    internal sealed class Errand(Handler handler, IReadOnlyList<object> arguments, bool takesTurns)
    {
        public bool TakesTurns => takesTurns;

        /// <summary>Whether only game servers may ask for this. Others are refused before they change anything.</summary>
        public bool IsForGameServers => handler.Access == Access.GameServer || handler.Operation == AuthApi.GetClientCredentialToken;

        public bool BringsPicture => handler.Operation.Body == typeof(InlineObjectDTO);

        /// <summary>Refuses the request if its sender may not ask for this.</summary>
        public void Admit(Call call) => call.Admit(handler.Access, handler.UserPlace < 0 ? null : (long)arguments[handler.UserPlace]);

        public Reply Answer(Call call)
        {
            Admit(call);
            return Reply.Json(200, handler.Answer(
                call, handler.Operation.Body is null ? [.. arguments] : [.. arguments, Body(handler.Operation, call.Request)]));
        }
    }

    internal sealed record Handler(Operation Operation, Access Access, Func<Call, IReadOnlyList<object?>, object?> Answer)
    {
        /// <summary>The index of the "{userId}" among the arguments; -1 if there is none.</summary>
        public int UserPlace { get; } = Operation.Route.Path.Split('/').Where(part => part.StartsWith('{')).ToList().IndexOf("{userId}");
    }
}

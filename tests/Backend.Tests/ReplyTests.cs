/*
 * Tests what a caller sees for each kind of reply: a result, an ApiException or an
 * HttpRequestException. A Recorder plays the backend, and the client built from it is called both
 * awaited and blocking, since the two can end differently. Told turns each outcome into one line
 * of text, so that a row of the theory can state it. The other tests cover empty answers, a
 * replaced ExceptionFactory and the time limit of TellExit.
 */
using System.Diagnostics;
using System.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Backend.Tests;

public class ReplyTests
{
    private const string Refusal = """{"error":"WRONG_CREDENTIALS","message":"No"}""";

    /// <summary>The result of a call: the answer's name, or an exception with its status and its text.</summary>
    [Theory]
    [InlineData(200, """{"displayName":"Ada","new":[]}""", "Ada")]
    [InlineData(200, "", "ApiException 500")]
    [InlineData(200, "<html>", "ApiException 500")]
    [InlineData(200, """{"userStatus":"asleep"}""", "ApiException 500")]
    // A redirect isn't followed.
    [InlineData(302, "<html>", "HttpRequestException 302", "ApiException 302 <html>")]
    [InlineData(401, Refusal, "ApiException 401 WRONG_CREDENTIALS")]
    [InlineData(409, Refusal, "ApiException 409 WRONG_CREDENTIALS")]
    [InlineData(409, "<html>", "ApiException 409 <html>")]
    [InlineData(403, Refusal, "ApiException 403 " + Refusal)]
    [InlineData(401, "", "ApiException 409 CONNECTION_ERROR")]
    [InlineData(403, "", "ApiException 409 CONNECTION_ERROR")]
    [InlineData(404, Refusal, "HttpRequestException 404", "ApiException 404 " + Refusal)]
    [InlineData(500, "", "HttpRequestException 500", "ApiException 409 CONNECTION_ERROR")]
    [InlineData(0, "", "HttpRequestException 0", "ApiException 409 CONNECTION_ERROR")]
    public async Task A_reply_is_a_result_or_one_of_two_failures(int status, string content, string awaited, string? blocking = null)
    {
        // Status 0 stands for a connection that failed: the handler throws instead of replying,
        // and the exception carries no status.
        var client = new Recorder
        {
            Reply = _ => status == 0 ? throw new HttpRequestException("""The "cable" is out.""") : ((HttpStatusCode)status, content),
        }.Client();

        Assert.Equal(awaited, await Told(async () => (await client.Call(UserApi.GetCurrentUser)).DisplayName));
        // A row names a separate blocking outcome only where it differs: an awaited 404 is an
        // HttpRequestException, a blocking one an ApiException. A 200 without text is checked for
        // the awaited call only.
        if (content.Length > 0 || status != 200)
            Assert.Equal(blocking ?? awaited, await Told(async () => client.CallBlocking(UserApi.GetCurrentUser).Data?.DisplayName));
    }

    [Fact]
    public async Task An_empty_answer_is_no_failure_if_the_operation_allows_it()
    {
        var client = new Recorder().Client();

        Assert.Null(await client.Call(UserApi.FindUser.With(new("12345"))));
        // Call turns this same empty 200 into ApiException 500, but CallWithHttpInfo hands it over
        // with null data. The content type is the one StringContent sets by default.
        var response = await client.CallWithHttpInfo(UserApi.GetCurrentUser);
        Assert.Equal((200, null, "text/plain; charset=utf-8"), (response.StatusCode, response.Data, response.Headers["Content-Type"]));
    }

    [Fact]
    public async Task The_caller_can_decide_which_replies_are_failures()
    {
        var client = new Recorder { Reply = _ => (HttpStatusCode.Conflict, """{"displayName":"Ada"}""") }.Client();
        // The exception that the factory returns is the one thrown, in place of the usual
        // ApiException for a 409.
        client.ExceptionFactory = (name, reply) => new TimeoutException($"{name} {reply.StatusCode}");
        var failure = await Assert.ThrowsAsync<TimeoutException>(() => client.Call(UserApi.GetCurrentUser));
        Assert.Equal("GetCurrentUser 409", failure.Message);

        // With no factory, no status is a failure, and the body of the 409 is still read as a
        // user.
        client.ExceptionFactory = null;
        var response = await client.CallWithHttpInfo(UserApi.GetCurrentUser);
        Assert.Equal((409, "Ada"), (response.StatusCode, response.Data?.DisplayName));

        // The first += on null sets a single factory; the second makes two, and the call then
        // throws, even though both return null.
        client.ExceptionFactory += (_, _) => null;
        client.ExceptionFactory += (_, _) => null;
        await Assert.ThrowsAsync<InvalidOperationException>(() => client.Call(UserApi.GetCurrentUser));
    }

    [Fact]
    public void A_backend_that_does_not_answer_keeps_no_window_open()
    {
        var started = Stopwatch.GetTimestamp();
        // This reply never comes, so TellExit can return only by giving up. The next one fails at
        // once, and that exception must not reach the caller.
        new Recorder { Delay = () => new TaskCompletionSource().Task }.Client().TellExit(42);
        new Recorder { Reply = _ => throw new HttpRequestException("The cable is out.") }.Client().TellExit(42);
        // At least 1 second shows that the first call did wait for its reply; 10 seconds limit
        // both calls together.
        Assert.InRange(Stopwatch.GetElapsedTime(started).TotalSeconds, 1, 10);
    }

    /// <summary>
    /// Other exception types pass through and fail the test.
    /// </summary>
    private static async Task<string?> Told(Func<Task<string?>> call)
    {
        try
        {
            return await call();
        }
        catch (ApiException error)
        {
            // A body that was parsed shows only its error code, anything else is shown whole.
            // TrimEnd removes the space left when there is no content.
            var content = error.ErrorContent is ServiceExceptionDTO said ? said.Error : error.ErrorContent;
            return $"ApiException {error.ErrorCode} {content}".TrimEnd();
        }
        catch (HttpRequestException error)
        {
            return $"HttpRequestException {(int)(error.StatusCode ?? 0)}";
        }
    }
}

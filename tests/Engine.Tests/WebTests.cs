/*
 * Checks how Web downloads, sends, fails, times out and cancels, without touching a network. The
 * nested Site stands behind Web as its message handler and picks its answer by the path of the
 * address. Tests that await go through Run, which keeps the GameLoop turning until the story is
 * over, since replies come back on the thread that runs the frames.
 */
using System.Net;
using System.Security.Authentication;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class WebTests : IDisposable
{
    private readonly GameLoop loop = new();
    private readonly Web web = new(new Site());
    /// <summary>
    /// Gives up after one second, so that the address that never answers can be tested quickly.
    /// </summary>
    private readonly Web hasty = new(new Site()) { Timeout = TimeSpan.FromSeconds(1) };

    public void Dispose()
    {
        web.Dispose();
        hasty.Dispose();
        loop.Dispose();
    }

    [Fact]
    public void A_download_ends_on_the_main_thread()
    {
        var main = Environment.CurrentManagedThreadId;
        Run(async () =>
        {
            Assert.Equal("Grüezi", await web.Text("https://example.org/text"));
            // Six letters make seven bytes, because ü takes two in UTF-8.
            Assert.Equal(7, (await web.Bytes("https://example.org/text")).Length);
            Assert.Equal(12, (await web.Picture("https://example.org/picture"))?.Width);
            // Bytes that are no picture give null and not an exception.
            Assert.Null(await web.Picture("https://example.org/text"));
            Assert.Equal(main, Environment.CurrentManagedThreadId);
        });
    }

    [Theory]
    [InlineData("https://example.org/missing", "404")]
    [InlineData("https://example.org/broken", "The cable is out")]
    [InlineData("https://example.org/slow", "no answer came within 1 s")]
    [InlineData("https://example.org/endless", "maximum")]
    [InlineData("no address", "")]
    public void A_failure_names_the_address_and_the_reason(string address, string reason) => Run(async () =>
    {
        // Text treats a 404 as a failure, while Send below hands the same status back as a reply.
        // The slow address goes to the hasty client, whose limit of 1 s appears in the message.
        var failure = await Assert.ThrowsAsync<DownloadException>(() => (address.EndsWith("slow") ? hasty : web).Text(address));
        Assert.Contains(address, failure.Message);
        Assert.Contains(reason, failure.Message);
    });

    [Fact]
    public void Any_reply_to_a_request_counts_but_a_late_one_does_not() => Run(async () =>
    {
        using var reply = await web.Send(new HttpRequestMessage(HttpMethod.Put, "https://example.org/missing"));
        Assert.Equal(HttpStatusCode.NotFound, reply.StatusCode);
        // Running out of time surfaces as a failed request and not as a cancellation, so callers
        // can tell it from their own token.
        await Assert.ThrowsAsync<HttpRequestException>(() => hasty.Send(new HttpRequestMessage(HttpMethod.Put, "https://example.org/slow")));
    });

    [Fact]
    public void A_server_without_a_trusted_certificate_is_named_with_the_reason() => Run(async () =>
    {
        // The message joins the host of the address with the text of the inner
        // AuthenticationException; the outer text is not used.
        var failure = await Assert.ThrowsAsync<UntrustedServerException>(
            () => web.Send(new HttpRequestMessage(HttpMethod.Get, "https://example.org/untrusted")));
        Assert.Equal("example.org has no certificate that this machine trusts: It has expired.", failure.Message);
    });

    [Fact]
    public void A_cancelled_request_is_cancelled_and_no_failure() => Run(async () =>
    {
        using var source = new CancellationTokenSource();
        var request = web.Text("https://example.org/slow", source.Token);
        source.Cancel();
        // ThrowsAny accepts subclasses too, such as the TaskCanceledException that a cancelled
        // delay throws.
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => request);
    });

    /// <summary>The first connections end before the answer.</summary>
    [Theory]
    [InlineData("GET", 1, true)]
    [InlineData("GET", 2, false)]
    [InlineData("PUT", 1, false)]
    public void Only_a_question_is_sent_again_and_only_once(string method, int lost, bool isAnswered) => Run(async () =>
    {
        // With one connection lost, a GET succeeds on its second try; with two lost, that try
        // fails as well and there is no third. A PUT is not repeated even once, as the server may
        // already have acted on it.
        using var patient = new Web(new SecondTry(new Site { Lost = lost }));
        var sending = patient.Send(new HttpRequestMessage(new HttpMethod(method), "https://example.org/text") { Content = new StringContent("") });
        // A request that succeeds records null, which is not an HttpRequestException, so the
        // expression is true for an answer.
        Assert.Equal(isAnswered, await Record.ExceptionAsync(() => sending) is not HttpRequestException);
    });

    /// <summary>
    /// The story runs on the calling thread up to its first unfinished await; from there the frames
    /// carry it on. GetResult rethrows the story's own exception, so a failed assertion is not
    /// wrapped in an AggregateException.
    /// </summary>
    private void Run(Func<Task> story)
    {
        var told = story();
        while (!told.IsCompleted)
            loop.RunFrame();
        told.GetAwaiter().GetResult();
    }

    private sealed class Site : HttpMessageHandler
    {
        /// <summary>How many connections end before the answer.</summary>
        public int Lost { get; set; }

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            // Counts down with each request, so a repeated one meets the next connection.
            if (Lost-- > 0)
                throw new HttpRequestException(HttpRequestError.ResponseEnded);
            switch (request.RequestUri?.AbsolutePath)
            {
                case "/text":
                    return new(HttpStatusCode.OK) { Content = new StringContent("Grüezi") };
                case "/picture":
                    // The PNG bytes are made before the picture is disposed, so the reply does not
                    // depend on it.
                    using (var picture = Picture.Draw(12, 8, canvas => canvas.Clear(SKColors.Red)))
                        return new(HttpStatusCode.OK) { Content = new ByteArrayContent(picture.EncodePng()) };
                case "/endless":
                    // The header claims a length far beyond the real content, so a limit can
                    // refuse it without data being sent.
                    return new(HttpStatusCode.OK) { Content = new StringContent("…") { Headers = { ContentLength = long.MaxValue } } };
                case "/broken":
                    throw new HttpRequestException("The cable is out.");
                case "/untrusted":
                    throw new HttpRequestException("See the inner exception.", new AuthenticationException("It has expired."));
                case "/slow":
                    // Ends only through the token, by throwing.
                    await Task.Delay(Timeout.Infinite, cancellationToken);
                    break;
            }
            return new(HttpStatusCode.NotFound);
        }
    }
}

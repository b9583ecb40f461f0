/*
 * Serves two pages, one that confirms an e-mail address and one that sets a new password. AddTo
 * binds each path to an answer method, and Show runs for every request to them: it reads the user
 * and the code from the query, lets the answer method build the HTML, then sets the headers and
 * writes the page. The answer methods pass the code to the backend through Ask and choose a page
 * by the error it yields. PathTo builds the links that lead here, so its paths and query names
 * have to match what AddTo and Show expect.
 */
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>The web pages behind the links in letters. They send the backend the same requests as the app.</summary>
internal static class LetterPages
{
    private const string ConfirmAddress = "/letter/confirm-address";
    private const string NewPassword = "/letter/new-password";
    private const string PasswordField = "password";
    private const string FormType = "application/x-www-form-urlencoded";

    private const string UsedLink = "This link works once";
    private const string OldLink = "This link is too old";

    /// <summary>
    /// The form has no action, so the browser posts it to the address of the page, and the user and
    /// the code in the query come along.
    /// </summary>
    private const string PasswordForm = $"""
        <form method="post">
        <input type="password" name="{PasswordField}" aria-label="New password" autocomplete="new-password" required autofocus>
        <button>Save</button>
        </form>
        """;

    /// <summary>
    /// Yields only path and query, such as /letter/new-password?user=12&amp;code=…; Outbox puts the
    /// server's address before it. Any kind but ConfirmAddress leads to the password page.
    /// </summary>
    public static string PathTo(Letter letter) =>
        $"{(letter.Kind == LetterKind.ConfirmAddress ? ConfirmAddress : NewPassword)}?user={letter.UserId}&code={letter.Code}";

    public static void AddTo(WebApplication app, ZorvikService service)
    {
        Add(ConfirmAddress, (request, user, code) => Confirm(request, service, user, code));
        Add(NewPassword, (request, user, code) => ChangePassword(request, service, user, code));

        // Map branches by path alone, so GET, HEAD and POST all reach Show, and the answers have
        // to tell them apart.
        void Add(string path, Func<HttpRequest, long, Guid, Task<string>> answer) =>
            app.Map(path, page => page.Run(async context => await Show(context, answer)));
    }

    /// <summary>
    /// Opening the link is enough to use the code, without a button. Opening it again therefore
    /// brings USED_CODE, whose text reassures the user.
    /// </summary>
    private static async Task<string> Confirm(HttpRequest request, ZorvikService service, long user, Guid code) =>
        await Ask(request, service, AuthApi.ActivateUserEmail, new ActivateUserDTO { UserId = user, ActivationCode = code }) switch
        {
            null => Page("Thank you!", "Your address is confirmed. You can go on in Zorvik now."),
            "USED_CODE" => Page(UsedLink, "Used already. If that was you just now, your address is confirmed."),
            "WRONG_CODE" => Page(OldLink, "If Zorvik still waits for you to confirm your address, have it send another letter."),
            _ => Failed,
        };

    /// <summary>
    /// Only a posted form reaches the backend. Opening the link just shows the form, and the code
    /// stays unused until a password is sent.
    /// </summary>
    private static async Task<string> ChangePassword(HttpRequest request, ZorvikService service, long user, Guid code)
    {
        // ASP.NET Core also reads forms with files, and takes 64 KB for each, even if it is empty. One request could bring a thousand.
        if (!HttpMethods.IsPost(request.Method) || request.ContentType?.StartsWith(FormType, StringComparison.OrdinalIgnoreCase) != true)
            return Page("Choose a new password", "You will sign in to Zorvik with it.", PasswordForm);
        // A missing field gives an empty string here, not null, so the next check covers it too.
        var password = (await request.ReadFormAsync(request.HttpContext.RequestAborted))[PasswordField].ToString();
        if (password.Length == 0)
            return Page("Choose a new password", "It can’t be empty.", PasswordForm);
        var reset = new PasswordResetDTO { UserId = user, ResetCode = code, NewPassword = password };
        // After INVALID_VALUE the form comes again, and its next post carries the same code.
        return await Ask(request, service, AuthApi.ResetPassword, reset) switch
        {
            null => Page("Your new password is saved", "Sign in to Zorvik with it."),
            "USED_CODE" => Page(UsedLink, "Used already. If that was you just now, your new password holds."),
            "WRONG_CODE" => Page(OldLink, "Press “Forgot your password?” in Zorvik, and you get another letter."),
            "INVALID_VALUE" => Page("Choose a new password", "A shorter one, please.", PasswordForm),
            _ => Failed,
        };
    }

    private static string Failed => Page("That didn’t work", "Nothing was changed. Please open the link again in a few minutes.");

    /// <summary>Sends a request to the backend. Yields its error; null if there is none.</summary>
    private static async Task<string?> Ask<T>(HttpRequest request, ZorvikService service, Operation<T, Nothing> operation, T body)
        where T : TransferRecord
    {
        // The request is handed to the service as an object, without a connection, so the sender
        // has to be copied from the web request.
        var question = new Request(
            operation.Route.Method, "", ZorvikRemoteConfig.ServicePath + operation.Route.Path, null, "application/json", RecordJson.Write(body))
        {
            Sender = Routes.SenderOf(request),
        };
        var reply = await service.Answer(question, request.HttpContext.RequestAborted);
        // Any status but 200 counts as a failure, and its body is read as an error record.
        return reply.Status == 200 ? null : RecordJson.Read<ServiceExceptionDTO>(reply.Body).Error;
    }

    private static async Task Show(HttpContext context, Func<HttpRequest, long, Guid, Task<string>> answer)
    {
        // A missing or malformed value ends in the first page, before the backend is asked:
        // ?user=12 without a code is not complete. The headers have to be set before WriteAsync,
        // since they can't change once the body has begun.
        var (query, headers) = (context.Request.Query, context.Response.Headers);
        var page = !long.TryParse(query["user"], out var user) || !Guid.TryParse(query["code"], out var code)
            ? Page("This link is not complete", "Copy all of it from the letter.")
            // Some mail programs only check whether there is a page. That must not use up the code.
            : HttpMethods.IsHead(context.Request.Method) ? ""
            : await answer(context.Request, user, code);
        // The address contains the code, so it must not be stored or passed on.
        headers["Referrer-Policy"] = "no-referrer";
        headers.CacheControl = "no-store";
        // The page can load no scripts or images, only inline styles. form-action has to allow
        // 'self', or the browser would not send the password form.
        headers.ContentSecurityPolicy = "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'";
        context.Response.ContentType = "text/html; charset=utf-8";
        await context.Response.WriteAsync(page, context.RequestAborted);
    }

    /// <summary>
    /// All three values go into the HTML unescaped, so text from a request must be encoded before
    /// it is passed in.
    /// </summary>
    public static string Page(string title, string text, string form = "") =>
        $"{Packaged.Text("service/page.html")}<h1>{title}</h1><p>{text}</p>{form}";
}

namespace Tavorin.Zorvik.Service;

/// <summary>
/// Refuses a request. The app has a text of its own for each error, under "serviceexception." and the error in small letters.
/// The status is 409, because with most others the app would not read the error.
/// </summary>
internal sealed class Refusal(string error, string message, int status = 409) : Exception(message)
{
    public static Refusal Unauthorized => new("Unauthorized", "Sign in first.", 401);

    public static Refusal WrongCredentials => new("WRONG_CREDENTIALS", "The name and the password don't belong together.");

    public static Refusal NotAllowed => new("NOT_ALLOWED", "This account may not do that.");

    public static Refusal NotInvited => new("NOT_INVITED", "This invitation doesn't hold any more.");

    public static Refusal NotAsked => new("NOT_ASKED", "This friend request doesn't hold any more.");

    public static Refusal TooMuch => new("TOO_MUCH", "Too much of this has come from this network. Try again in a few minutes.");

    public static Refusal NoRoom => new("NOT_SAVED", "The disk has no room for photos at the moment.");

    public static Refusal NotFound => new("NOT_FOUND", "There is no such thing any more.");

    public static Refusal Invalid(string what) => new("INVALID_VALUE", $"The {what} can't be used.");

    public Reply Reply => Reply.Json(status, new ServiceExceptionDTO(error, Message));
}

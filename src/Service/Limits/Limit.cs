namespace Tavorin.Zorvik.Service.Limits;

/// <summary>
/// How much of something there may be from one network address, or for one account or mailbox. All of it may come at once; as much again
/// is free after the time given, little by little.
/// </summary>
internal sealed class Limit(int most, int seconds)
{
    private const int Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;
    private const int Megabyte = 1024 * 1024;

    // From one network address. A whole school may be behind it, where several classes begin in the same minute.
    public static readonly Limit
        NewAccounts = new(300, Hour),
        Letters = new(200, Hour),
        WrongPasswords = new(100, Hour),
        Reports = new(300, Hour),
        BytesOfPictures = new(200 * Megabyte, 4 * Hour);

    // From one network address to one mailbox, or for one account.
    public static readonly Limit
        LettersToOne = new(10, Day),
        WrongPasswordsForOne = new(8, 8 * Minute);

    // From all network addresses together. That is more, so that one which uses up its own share keeps nobody else out.
    public static readonly Limit
        LettersToOneFromAll = new(30, Day),
        WrongPasswordsForOneFromAll = new(40, 8 * Minute);

    /// <summary>Lines in the log about one trouble, which each request might meet.</summary>
    public static readonly Limit Complaints = new(1, Minute);

    public long Milliseconds => seconds * 1000L;

    /// <summary>How long it takes until so much is free again.</summary>
    public long MillisecondsFor(int amount) => Milliseconds * amount / most;
}

/// <param name="Limit">What counts.</param>
/// <param name="Whom">For whom it counts. Requests within the app have no network address: for null nothing is counted.</param>
/// <param name="Amount">How much it is.</param>
internal readonly record struct Use(Limit Limit, string? Whom, int Amount = 1);

namespace Tavorin.Zorvik.Service.Limits;

/// <summary>
/// How often something may happen from one network address, or for one account or mailbox. It may all happen at once. Then it is free
/// again little by little, and wholly after the given time.
/// </summary>
internal sealed class Limit(int most, int seconds)
{
    private const int Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;
    private const int Megabyte = 1024 * 1024;

    // From one network address. A whole school may share one, and several classes may begin in the same minute. To check a password takes a
    // processor a tenth of a second, whether it is right or wrong.
    public static readonly Limit
        NewAccounts = new(300, Hour),
        Letters = new(200, Hour),
        Passwords = new(300, Hour),
        WrongPasswords = new(100, Hour),
        WrongPasswordsOfGameServers = new(100, Hour),
        Reports = new(300, Hour),
        MissedSeats = new(90, 3 * Hour),
        GamesOfNetwork = new(5000, Hour),
        BytesOfPictures = new(200 * Megabyte, Day);

    // From one network address to one mailbox, or for one account.
    public static readonly Limit
        LettersToOne = new(10, Day),
        WrongPasswordsForOne = new(8, 8 * Minute);

    /// <summary>
    /// How many rooms a user may enter, and how many offline games begin. Each is stored for a month. The first ones don't count for the network
    /// address, so that one user with many accounts can't keep all others there from playing.
    /// </summary>
    public static readonly Limit Games = new(300, Hour), FirstGames = new(20, Hour);

    /// <summary>How many friend requests a user may send. The receiver's app is told of each, even if it is taken back at once.</summary>
    public static readonly Limit FriendRequests = new(300, Hour);

    // From all network addresses together. This is more, so that one network that uses up its own share doesn't lock the others out.
    public static readonly Limit
        LettersToOneFromAll = new(30, Day),
        WrongPasswordsForOneFromAll = new(40, 8 * Minute);

    /// <summary>How often the log names one problem that every request may meet.</summary>
    public static readonly Limit Complaints = new(1, Minute);

    public long Milliseconds => seconds * 1000L;

    /// <summary>How long it takes until an amount is free again.</summary>
    public long MillisecondsFor(int amount) => Milliseconds * amount / most;
}

/// <param name="Limit">What is counted.</param>
/// <param name="Whom">The network address, account or mailbox. Requests within an app have no address: for null nothing is counted.</param>
/// <param name="Amount">How much of the limit is used.</param>
internal readonly record struct Use(Limit Limit, string? Whom, int Amount = 1);

namespace Tavorin.Zorvik.Backend;

// Each of these lists the same values as an enumeration of the records, but begins at 0.

public enum UserStatus
{
    None,
    Online,
    Offline,
    Away,
    InGame,
    SearchingForGame,
}

public enum ProfileImageStatus
{
    None,
    Unverified,
    Verified,
    Onhold,
    Rejectbrandortrademark,
    Rejectindecent,
}

public enum RoomType
{
    None,
    Private,
    Public,
}

public enum Notifications
{
    None,
    Calls,
    Email,
    Sms,
}

public enum Marketing
{
    None,
    Email,
    Sms,
}

public enum PeriodLimit
{
    None,
    Day,
    Week,
    Month,
    Year,
}

public enum ProgressionState
{
    None,
    InProgress,
    Finished,
}

/// <summary>This enumeration differs from that of the records: all values but "claimed" count as unclaimed.</summary>
public enum RewardState
{
    Claimed,
    Unclaimed,
}

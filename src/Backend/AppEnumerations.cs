namespace Tavorin.Zorvik.Backend;

// Each lists the same as its twin among the records, but from 0.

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

/// <summary>The exception: what is not claimed can be.</summary>
public enum RewardState
{
    Claimed,
    Unclaimed,
}

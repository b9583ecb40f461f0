using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Operations for the operator of the backend.</summary>
public static class SysadminApi
{
    public static readonly Operation<List<UserDTO>> GetUsers = UserApi.GetUsers.Route with { Api = nameof(SysadminApi) };
}

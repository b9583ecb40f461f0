using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>For whoever runs the service.</summary>
public static class SysadminApi
{
    public static readonly Operation<List<UserDTO>> GetUsers = UserApi.GetUsers.Route with { Api = nameof(SysadminApi) };
}

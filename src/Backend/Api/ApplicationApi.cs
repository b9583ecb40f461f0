using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>
/// The gatekeeper. The app first asks it where the backend is, and whether that is open. It has its own address,
/// and so its own <see cref="Configuration"/>, which holds no user's token.
/// </summary>
public static class ApplicationApi
{
    private static readonly Routes Routes = new(nameof(ApplicationApi));

    public static readonly Operation<CreateApplicationInfoParamsDTO?, ApplicationInfoDTO> CreateApplicationInfo =
        Routes.Post("/application/create_info", Basic) with { BodyIsOptional = true };
    public static readonly Operation<long, ApplicationInfoDTO> DeleteApplicationInfo =
        Routes.Delete("/application/delete_info/{applicationInfoId}", Basic);
    public static readonly Operation<List<ApplicationInfoDTO>> GetAllApplicationInfo = Routes.Get("/application/get_all_info", Basic);
    public static readonly Operation<GetApplicationInfoParamsDTO, ApplicationInfoDTO> GetApplicationInfo =
        Routes.Post("/application/get_info", None);
}

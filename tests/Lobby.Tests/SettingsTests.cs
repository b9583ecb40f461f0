using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Lobby.Settings;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class SettingsTests : LobbyTest
{
    private const string Address = "rowan@site.org";

    private readonly CancellationTokenSource pass = new();
    private readonly Preferences preferences = new();

    [Theory]
    [InlineData(null, SettingState.Status)]
    [InlineData("games", SettingState.Status)]
    [InlineData("settings", SettingState.Status)]
    [InlineData("settings/sound", SettingState.Sound)]
    [InlineData("Settings/sound", SettingState.Sound)]
    [InlineData("settings/Sound", SettingState.Status)]
    [InlineData("settings/sound/", SettingState.Status)]
    [InlineData("settings/voice", SettingState.Status)]
    [InlineData("guest_settings/account", SettingState.Account)]
    [InlineData("Guest_Settings/account", SettingState.Status)]
    [InlineData("full_access_settings/legal", SettingState.Legal)]
    public void A_link_names_a_page(string? link, SettingState page)
    {
        Assert.Equal(page, SettingsLink.Parse(link).Page);
        Assert.Equal(page, SettingsLink.Parse(new SettingsLink(page).ToString()).Page);
    }

    [Theory]
    [InlineData("http://localhost:8080/service", "LOCAL")]
    [InlineData("http://127.0.0.1/service", "LOCAL")]
    [InlineData("https://dev.example.org/service/v1.2", "dev")]
    [InlineData("http://dev.example.org/service", "dev")]
    [InlineData("https://games/service/v1.2", "games")]
    public void A_backend_is_known_by_its_host(string address, string name) => Assert.Equal(name, AppInfo.GetCurrentApiName(address));

    [Fact]
    public void The_menu_leads_from_page_to_page_and_out_but_not_before_a_page_was_seen()
    {
        var visit = Visit("settings/sound");
        Assert.Single(Seen<SettingsAudioView>());
        Press("Legal");
        Loop.Step(0.1);
        Press("Account");
        Loop.Step(1);
        Assert.Single(Seen<SettingsLegalView>());
        Assert.Single(Seen<SettingsPage>());

        for (var i = 0; i < 2; i++)
        {
            Press("Read them");
            Loop.Step(1);
            Escape();
        }
        Assert.Single(Seen<SettingsLegalView>());
        Escape();
        Assert.Equal(SettingState.Closed, visit.Result);
        Assert.Empty(Seen<MenuView>());
        Assert.Empty(Seen<SettingsPage>());
    }

    [Fact]
    public void Whoever_leads_the_user_elsewhere_closes_all_of_it()
    {
        BecomeMember();
        var visit = Visit("settings/account");
        Press("change");
        Loop.Step(0.5);
        Seen<Button>().Last(button => button.Object.Name == "view.settings.account.button.change_password").Click();
        Loop.Step(0.5);
        Assert.Single(Seen<ChangePasswordView>());
        pass.Cancel();
        Loop.Step(1);
        Assert.Equal(SettingState.Closed, visit.Result);
        Assert.Empty(Seen<ModalScreen>());
        Assert.Empty(Seen<MenuView>());
    }
}

/*
 * Drives single controls the way a user would and compares their state and events with what is
 * expected. A test builds a control, mostly passes it through Shown so that it has a parent and a
 * layout before the pointer aims at it, then taps, types or lets time pass with Loop.Step. Events
 * are written to Told as short words, so one comparison covers their number and their order. Games
 * stands behind the favourites as a source of game names.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Variables;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Tests.UI;

public sealed class ComponentTests : LoopTest
{
    public ComponentTests() => Loop.Scene.Root.Size = new(1280, 720);

    [Fact]
    public void A_password_can_be_read_for_a_while_and_a_failed_check_is_forgiven_at_the_next_keystroke()
    {
        var input = Shown(TextInput.Make("Password", ContentType.Password));
        var eye = input.Object.Find<Button>()!;
        Assert.True(input.Field.Masked);
        // Whoever looks at the password can go on writing it.
        input.GiveFocus(true);
        // The tap on the eye must not take the focus from the field, or writing would break off.
        Loop.Pointer.Tap(eye);
        Assert.Equal((false, true), (input.Field.Masked, input.Field.HasFocus));
        Loop.Pointer.Tap(eye);
        Assert.True(input.Field.Masked);

        (input.ErrorKey, input.ErrorMode) = ("exception.general.title", true);
        Assert.Equal(FieldLook.Error, input.Field.Look);
        Assert.Contains("exception.general.title".Localise(), Texts);
        input.GiveFocus(true);
        // The wait is started before the typing and stays open through it; losing the focus ends
        // the edit and delivers the text.
        var written = input.SelectEndEdit(CancellationToken.None);
        Loop.Keys.EnterText("a");
        Assert.False(input.ErrorMode);
        Assert.Equal(FieldLook.Default, input.Field.Look);
        Assert.Empty(Texts);
        input.GiveFocus(false);
        Assert.Equal("a", Loop.RunUntilEnd(written));

        // A standard field has nothing to hide, so the mask and the eye both go.
        input.ContentType = ContentType.Standard;
        Assert.False(input.Field.Masked || eye.Object.Active);
    }

    [Theory]
    [InlineData(true, "released")]
    [InlineData(false, "pressed")]
    public void A_zone_answers_on_release_or_at_once_and_lets_presses_through_when_off(bool requireUp, string expected)
    {
        // The button is shown first and the zone after it at the same place, so a press reaches
        // the button only when the zone lets it through.
        var behind = Shown(new SceneObject("behind") { Size = new(100) }.Add(new Button()));
        var zone = Shown(new SceneObject("zone") { Size = new(100) }.Add(new ClickZone { RequireUp = requireUp }));
        // The handler captures the variable and not its value, so Told receives the word that
        // holds at the moment Clicked is raised: "pressed" during Press, "released" during
        // Release.
        var moment = "pressed";
        zone.Clicked += () => Told.Add(moment);
        behind.Clicked += () => Told.Add("behind");

        Loop.Pointer.Press(zone.Object.WorldPosition);
        moment = "released";
        Loop.Pointer.Release(zone.Object.WorldPosition);
        zone.Interactable = false;
        Loop.Pointer.Tap(zone);
        Assert.Equal([expected, "behind"], Told);
    }

    [Fact]
    public void A_control_returns_from_a_colour_of_its_own_to_the_shared_ones()
    {
        var shared = new BaseVariable<StateColors>(StateColors.Default with { Normal = Color.Black });
        var button = Shown(Button("Seat"));
        var colors = button.Object.Add(new InteractionColorBlockSetter(shared));
        // The override replaces Normal alone; the other colours still come from the shared block.
        colors.OverrideInteractionColors("#112233");
        Assert.Equal(shared.CurrentValue with { Normal = "#112233" }, button.Colors);
        // The shared colours change while the override is in place, so ResetColor has to read the
        // current value and not one kept from the start.
        shared.CurrentValue = StateColors.Ghost;
        colors.ResetColor();
        Assert.Equal(StateColors.Ghost, button.Colors);
    }

    [Fact]
    public void Waits_for_a_form_end_with_it()
    {
        var (input, sound) = (Shown(TextInput.Make("Your name")), Shown(SoundSlider.Make()));
        // The default token can't be cancelled, so the cancellation of these three tasks has to
        // come from the destruction of their objects.
        var waits = new Task[] { input.SelectEndEdit(default), sound.ChangeVolume(default), sound.ToggleMute(default) };
        input.Object.Destroy();
        sound.Object.Destroy();
        Loop.Step(0.1);
        Assert.All(waits, wait => Assert.True(wait.IsCanceled));
    }

    [Fact]
    public void A_control_rests_after_each_use()
    {
        var button = Shown(Button("Order"));
        button.Object.Add(new UICooldown());
        button.Clicked += () => Told.Add("ordered");
        Loop.Pointer.Tap(button);
        Loop.Pointer.Tap(button);
        // The third tap comes 0.4 seconds after the first and is still refused; 0.2 seconds later
        // one is accepted. A refused tap therefore must not start the rest anew.
        Loop.Step(0.4);
        Loop.Pointer.Tap(button);
        Assert.Single(Told);
        Loop.Step(0.2);
        Loop.Pointer.Tap(button);
        Assert.Equal(2, Told.Count);
    }

    [Fact]
    public void A_volume_tells_what_it_means_for_the_silence()
    {
        var sound = Shown(SoundSlider.Make());
        sound.OnVolumeChanged += volume => Told.Add($"{volume * 100} %");
        sound.OnVolumeMuted += muted => Told.Add(muted ? "muted" : "loud");
        sound.SetMuteToggle(true);
        sound.SetMuteToggle(false);
        sound.SetSliderValue(0.5f);
        // The same value again is no change, so "50 %" is told once. Before the first volume the
        // two toggles yield just "loud", whereas "loud" and "muted" both follow once it is 0.5.
        sound.SetSliderValue(0.5f);
        sound.SetMuteToggle(true);
        sound.SetMuteToggle(false);
        sound.SetSliderValue(0);
        Assert.Equal(["loud", "50 %", "loud", "muted", "0 %"], Told);
        Assert.Equal("0%", sound.Object.Find<Label>()!.Text);
    }

    [Fact]
    public void A_favourite_is_remembered_for_its_person_and_reported_by_the_games_name()
    {
        var favorites = new Favorite(new Preferences(), new Games());
        var star = Shown(FavoriteButton.Make(favorites));
        // With −1 as the person the tap stores nothing and reports nothing, which the checks on
        // GetFavorite and on the single log line confirm.
        star.SetData(-1, 5);
        Loop.Pointer.Tap(star);
        star.SetData(7, 5);
        Assert.False(star.Toggle.Toggle.IsOn);
        Loop.Pointer.Tap(star);
        Assert.True(favorites.GetFavorite(7, 5));
        Assert.False(favorites.GetFavorite(8, 5) || favorites.GetFavorite(-1, 5));
        // Game 6 has no code in Games, so this favourite adds no second analytics line.
        favorites.SetFavorite(7, 6, true);
        Assert.Equal("[ZOR-ANALYTICS] add_favorite game=hearts", Assert.Single(Logged, line => line.Contains("ANALYTICS", StringComparison.Ordinal)));
    }

    [Fact]
    public void A_shadow_lies_on_the_far_side_and_pales_with_the_distance()
    {
        var light = new SceneObject("light", Loop.Scene.Root).Add(new UILight { CastDynamicAlphaShadows = true });
        var card = new SceneObject("card", Loop.Scene.Root) { Offset = new(-50, 0) };
        var shadow = new SceneObject("shadow", Loop.Scene.Root);
        var picture = shadow.Add(new Box());
        shadow.Add(new UiShadow(card)).SetLightSource(light);
        // The light is in the middle and the card 50 to its left, so the shadow lies 1.5 further
        // left. SetLightSource places it at once, without a step of the loop.
        Assert.Equal(new Vector2(-51.5f, 0), shadow.Offset);
        // 0.5 − 0.4 · 30 / 80 = 0.35.
        Assert.Equal(0.5f - (0.4f * 30 / 80), picture.Color.A, 0.001f);

        card.Offset = new(0, 400);
        Loop.Step();
        // At a distance of 400 the shift is 3 and the alpha 0.1, the full 0.4 below 0.5. A moved
        // card is followed at the next step.
        Assert.Equal(new Vector2(0, 403), shadow.Offset);
        Assert.Equal(0.1f, picture.Color.A, 0.001f);
    }

    [Fact]
    public void A_button_in_a_persons_colour_can_be_read_while_pressed()
    {
        var (person, next) = (Color.Parse("#62A5FB"), Color.Parse("#EE8276"));
        var button = Button("Go on");
        button.OverrideEnabledColor(person);
        // The second override must leave nothing of the first: Highlighted is then the new colour
        // itself.
        button.OverrideEnabledColor(next);
        Assert.Equal((next, button.Colors.Disabled), (button.Colors.Highlighted, button.Colors.Pressed));
        Assert.Equal(1, button.Colors.Pressed.A);
        // Pressed has to keep a contrast of at least 4.5 to the ink and yet lose at least 1
        // against the unpressed colour, so that the press can be seen.
        Assert.InRange(button.Colors.Pressed.ContrastTo(Theme.Ink), 4.5, next.ContrastTo(Theme.Ink) - 1);
    }

    /// <summary>
    /// Exactly one point takes the singular, fractions take the plural, and an amount as small as
    /// 0.001 hides the label just as zero does.
    /// </summary>
    [Theory]
    [InlineData(12, "+12 pts", "You earned 12 ranking points")]
    [InlineData(-7.25, "−7.25 pts", "You lost 7.25 ranking points")]
    [InlineData(0.4, "+0.4 pts", "You earned 0.4 ranking points")]
    [InlineData(-1, "−1 pt", "You lost 1 ranking point")]
    [InlineData(0.001, null, null)]
    [InlineData(0, null, null)]
    public void Ranking_points_say_which_way_they_went(double points, string? brief, string? full)
    {
        var ranking = Shown(Label(TextStyle.Body).Object.Add(new LblRankingPoints()));
        ranking.SetRankingPoints(points);
        Assert.Equal(brief, Text());
        ranking.SetRankingPointsLong(points);
        Assert.Equal(full, Text());

        // A hidden label counts as null, whatever text it may still hold.
        string? Text() => ranking.Object.Active ? ranking.Object.Get<Label>()!.Text : null;
    }

    /// <summary>
    /// Parent first, then layout: the pointer aims at world positions, which have to be set before
    /// the first tap.
    /// </summary>
    private T Shown<T>(T part)
        where T : IScenePart
    {
        part.Object.Parent = Loop.Scene.Root;
        part.LayoutNow();
        return part;
    }

    /// <summary>
    /// Knows a code for game 5 alone; null for any other id keeps that game out of the analytics.
    /// </summary>
    private sealed class Games : IGameCodes
    {
        public string? CodeOf(long gameId) => gameId == 5 ? "hearts" : null;
    }
}

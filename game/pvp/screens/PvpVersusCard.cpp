/*
 * Builds the cards for the two sides of a duel and draws the tank on them when asked. The factory
 * gathers name, avatar, tank and projectiles into a finished card, and the player and the opponent
 * differ only in where these come from. An enabled card then listens for render requests, runs one
 * render for the latest of them, and publishes the picture unless that render was cancelled.
 * Disabling the card drops both the render and the picture.
 */
#include "game/pvp/screens/PvpVersusCard.h"

#include "engine/async/Combine.h"

namespace KV
{

PvpVersusCardViewModel::PvpVersusCardViewModel(Content content,
                                               std::vector<std::shared_ptr<PvpVersusProjectileViewModel>> projectiles,
                                               VehicleStudioRenderer& studio)
    : Name(std::move(content.Name)), Avatar(std::move(content.Avatar)), Trophies(content.Trophies),
      TankName(std::move(content.TankName)), TankIcon(std::move(content.TankIcon)), CombatPower(content.CombatPower),
      vehicle(std::move(content.Vehicle)), studio(studio)
{
    Projectiles.Replace(std::move(projectiles));
}

void PvpVersusCardViewModel::OnEnabled()
{
    WhileEnabled(RequestTankRender.Subscribe([this](const VehicleRenderRequest& request) { Request(request); }));
}

void PvpVersusCardViewModel::OnDisabled()
{
    rendering.reset();
    // Forgotten too, or the same request after the next enabling would return early in Request and
    // the card would stay without a picture.
    lastRequest.reset();
    TankRender.Set(nullptr);
}

void PvpVersusCardViewModel::Request(const VehicleRenderRequest& request)
{
    // A repeated request keeps the render that is running or the picture that is there.
    if (lastRequest == request) return;
    lastRequest = request;
    rendering.reset();
    TankRender.Set(nullptr);
    Forget(RenderAsync(request, rendering.emplace().GetToken()), this);
}

Task<> PvpVersusCardViewModel::RenderAsync(VehicleRenderRequest request, Token token)
{
    auto picture = co_await studio.RenderAsync(vehicle, request.Yaw, request.Size, token);
    // The wait may end after a newer request or OnDisabled; the token keeps a late picture from
    // replacing what they set.
    if (picture && !token.IsCancelled()) TankRender.Set(std::move(picture));
}

std::shared_ptr<PvpVersusCardViewModel> PvpVersusCardFactory::CreatePlayer(const VehicleBuild& build) const
{
    return Create(profile.Name(), profile.Avatar().Value(), duels.Data().Trophies, build);
}

std::shared_ptr<PvpVersusCardViewModel> PvpVersusCardFactory::CreateOpponent(const PvpOpponent& opponent) const
{
    // The opponent's name is plain text, wrapped to fit Create; the player's card gets the
    // profile's own name instead.
    return Create(Observable(opponent.Name), opponent.Avatar, opponent.Trophies, *opponent.Build);
}

std::shared_ptr<PvpVersusCardViewModel> PvpVersusCardFactory::Create(const ReadOnly<std::string>& name,
                                                                     const std::shared_ptr<AvatarConfig>& avatar,
                                                                     int trophies, const VehicleBuild& build) const
{
    std::vector<std::shared_ptr<PvpVersusProjectileViewModel>> projectiles;
    // Steps count from 0 and shown levels from 1, so step 0 appears as level 1.
    for (const VehicleBuildProjectile& projectile : build.Projectiles)
        projectiles.push_back(std::make_shared<PvpVersusProjectileViewModel>(
            settings.GetProjectileAsset(projectile.ProjectileId)->Icon, projectile.UpgradeStep + 1));
    const auto& vehicles = settings.Vehicles();
    const auto& tank = *std::ranges::find(vehicles, build.VehicleId, [](const auto& each) { return each->Id(); });
    PvpVersusCardViewModel::Content content{.Name = name,
                                            .Avatar = SpriteOf(avatar),
                                            .Trophies = trophies,
                                            .TankName = tank->DisplayName,
                                            .TankIcon = tank->Icon,
                                            .CombatPower = build.CombatPower,
                                            .Vehicle = build.VehicleConfig};
    return std::make_shared<PvpVersusCardViewModel>(std::move(content), std::move(projectiles), studio);
}

} // namespace KV

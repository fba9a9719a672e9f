/*
 * Describes one side of a duel for the view, and the factory that makes it. Texts, icons and
 * numbers are set when the card is built, while the tank's picture is made on demand: the view
 * sends a request with an angle and a size, and the card answers through TankRender. The request
 * and the scope of its render are kept together, so that repeated requests cost nothing and
 * outdated ones can be dropped.
 */
#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/common/CancellationScope.h"
#include "game/hangar/studio/VehicleRenderBinder.h"
#include "game/hangar/studio/VehicleStudioRenderer.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/pvp/PvpDataManager.h"
#include "game/pvp/PvpMatch.h"

namespace KV
{

// One projectile on a card: its icon and its level, both given by the factory when the card is
// made.
class PvpVersusProjectileViewModel : public ViewModel
{
public:
    PvpVersusProjectileViewModel(std::shared_ptr<Sprite> icon, int upgradeLevel)
        : Icon(std::move(icon)), UpgradeLevel(upgradeLevel)
    {}

    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<int> UpgradeLevel; // from 1

private:
    BOOST_DESCRIBE_CLASS(PvpVersusProjectileViewModel, (ViewModel), (Icon, UpgradeLevel), (), ())
};

/// One side of a duel. Its picture exists while a view shows the card.
class PvpVersusCardViewModel : public ViewModel
{
public:
    /// What the card says for good.
    struct Content
    {
        // Observable, unlike the other members, so the card can hold the profile's own name and
        // not just a copy of its text.
        ReadOnly<std::string> Name;
        std::shared_ptr<Sprite> Avatar;
        int Trophies = 0;
        std::string TankName;
        std::shared_ptr<Sprite> TankIcon;
        int CombatPower = 0;
        // Not shown itself; it is what the studio draws.
        std::shared_ptr<VehicleConfig> Vehicle;
    };

    PvpVersusCardViewModel(Content content, std::vector<std::shared_ptr<PvpVersusProjectileViewModel>> projectiles,
                           VehicleStudioRenderer& studio);

    ReadOnly<std::string> Name;
    Observable<std::shared_ptr<Sprite>> Avatar;
    Observable<int> Trophies;
    Observable<std::string> TankName;
    Observable<std::shared_ptr<Sprite>> TankIcon;
    Observable<int> CombatPower;
    ObservableCollection<PvpVersusProjectileViewModel> Projectiles;
    // Null until a render succeeds, and again from each new request until its picture is ready.
    Observable<std::shared_ptr<RenderTexture>> TankRender{nullptr};
    // Must stay below TankRender: members are initialised in the order of declaration, and this
    // one is derived from it.
    ReadOnly<bool> HasRender = Map(TankRender, [](const auto& picture) { return picture != nullptr; });
    Command<VehicleRenderRequest> RequestTankRender;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // Ignores a request equal to the last one; any other clears the picture and starts a new
    // render.
    void Request(const VehicleRenderRequest& request);
    Task<> RenderAsync(VehicleRenderRequest request, Token token);

    std::shared_ptr<VehicleConfig> vehicle;
    VehicleStudioRenderer& studio;
    // Empty while the card is disabled, so that the first request after enabling is always new.
    std::optional<VehicleRenderRequest> lastRequest;
    // Belongs to the latest render, whose token comes from it; replaced with every new request.
    std::optional<CancellationScope> rendering;

    BOOST_DESCRIBE_CLASS(PvpVersusCardViewModel, (ViewModel),
                         (Name, Avatar, Trophies, TankName, TankIcon, CombatPower, Projectiles, TankRender, HasRender,
                          RequestTankRender),
                         (), ())
};

// Keeps references only and passes the studio on to its cards, so the studio must outlive the
// cards as well as the factory.
class PvpVersusCardFactory
{
public:
    PvpVersusCardFactory(const MetaProgressionConfigProvider& settings, const PlayerProfileDataManager& profile,
                         const PvpDataManager& duels, VehicleStudioRenderer& studio)
        : settings(settings), profile(profile), duels(duels), studio(studio)
    {}

    // Avatar and trophies are read at the moment of the call; a later change of them doesn't reach
    // the card.
    std::shared_ptr<PvpVersusCardViewModel> CreatePlayer(const VehicleBuild& build) const;
    // The opponent must come with a build, which is dereferenced here.
    std::shared_ptr<PvpVersusCardViewModel> CreateOpponent(const PvpOpponent& opponent) const;

private:
    std::shared_ptr<PvpVersusCardViewModel> Create(const ReadOnly<std::string>& name,
                                                   const std::shared_ptr<AvatarConfig>& avatar, int trophies,
                                                   const VehicleBuild& build) const;

    const MetaProgressionConfigProvider& settings;
    const PlayerProfileDataManager& profile;
    const PvpDataManager& duels;
    VehicleStudioRenderer& studio;
};

} // namespace KV

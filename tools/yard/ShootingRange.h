#pragma once

#include "engine/render/Picture.h"
#include "tools/yard/Script.h"
#include "tools/yard/ShowPieces.h"
#include "tools/yard/Yard.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/attachments/VoxelAttachmentGraph.h"

#include <filesystem>

/// Breaks the voxel objects of the yard, and prints what came of each hit.
class ShootingRange
{
public:
    /// Makes all objects breakable that aren't yet.
    ShootingRange(Yard& yard, std::filesystem::path pictures);

    void Do(const Step& step);

    /// What hits throw, and what becomes of what hangs loose: see Script.h.
    void ChooseDebris(const std::string& name) { debris = FindEffect(name); }

    void ChooseFalls(const std::string& name);

    /// At whatever the line meets first.
    void Shoot(Engine::Vec3 from, Engine::Vec3 direction, const Shot& shot);
    void Hit(Cindrel::DestructibleVoxels& object, const Cindrel::DamageImpact& impact, const Shot& shot);

    /// What the line meets first, or null.
    static Cindrel::DestructibleVoxels* Find(Engine::Vec3 from, Engine::Vec3 direction);

    /// At everything that stands along the line, in one frame.
    void Pierce(Engine::Vec3 from, Engine::Vec3 direction, const Shot& shot);

    /// With all that belongs to its structure, and what hangs on that.
    void Recover(Cindrel::DestructibleVoxels& object);

    /// Each object recovers first: its support can't change otherwise.
    void ProtectSupport(Cindrel::DestructibleVoxels& object, bool value);

    void SavePicture(const std::string& name) const;

    const std::vector<Engine::Ref<Cindrel::DestructibleVoxels>>& Objects() const { return objects; }

    /// Once a frame: what the main thread has spent on the answers that came in it.
    void PrintTimes();

private:
    using Effect = std::shared_ptr<Cindrel::VoxelDestructionEffectDefinition>;

    /// "Tower"; parts of a structure are "Farmhouse/South wall", and the structure itself stands for any of them.
    Cindrel::DestructibleVoxels& Find(const std::string& name) const;
    static Engine::Task<> RecoverStructure(Engine::Ref<Cindrel::VoxelAttachmentGraph> structure);
    Effect FindEffect(const std::string& name) const;
    void AddToStrip(const std::string& name);
    void Volley(Cindrel::DestructibleVoxels& object, int count, const Shot& shot);
    static Engine::Task<> Print(std::string name, Engine::Task<Cindrel::VoxelDamageReport> report,
                                std::shared_ptr<int> answers);

    Yard& yard;
    std::filesystem::path pictures;
    const Effect pieces = std::make_shared<ShowPieces>();
    Effect debris = pieces;
    std::vector<Engine::Picture> strip;
    std::vector<Engine::Ref<Cindrel::DestructibleVoxels>> objects;
    std::shared_ptr<int> answers = std::make_shared<int>(0); // since the last times
};

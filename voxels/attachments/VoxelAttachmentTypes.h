#pragma once

#include "engine/core/Ref.h"
#include "engine/data/Marks.h"
#include "voxels/attachments/VoxelAttachmentContact.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Cindrel
{

class DestructibleVoxels;
class VoxModelAsset;

/// Which end of a link can't do without the other. They add up; in files the sum is a number.
enum class VoxelAttachmentRequirements : std::uint8_t
{
    None = 0,         // both ends hold each other
    RequiredForA = 1, // B holds A, and A falls whole when B doesn't
    RequiredForB = 2  // the other way round
};

BOOST_DESCRIBE_ENUM(VoxelAttachmentRequirements, None, RequiredForA, RequiredForB)

constexpr bool Has(VoxelAttachmentRequirements requirements, VoxelAttachmentRequirements requirement)
{
    return static_cast<std::uint8_t>(requirements) & static_cast<std::uint8_t>(requirement);
}

/// A model as it was when links were made for it. Built anew, it may have other cells where the contacts were.
class VoxelAttachmentNodeSignature
{
public:
    /// Of none, which matches nothing.
    VoxelAttachmentNodeSignature() = default;

    static VoxelAttachmentNodeSignature Capture(const std::shared_ptr<VoxModelAsset>& sourceAsset);

    /// It is the very same asset, and nothing in it has changed.
    bool Matches(const std::shared_ptr<VoxModelAsset>& sourceAsset) const;

    bool IsCaptured() const { return isCaptured; }

    const std::shared_ptr<VoxModelAsset>& Asset() const { return asset; }

    Engine::IVec3 Dimensions() const { return dimensions; }

    bool operator==(const VoxelAttachmentNodeSignature&) const = default;

private:
    bool isCaptured = false;
    std::shared_ptr<VoxModelAsset> asset;
    Engine::IVec3 dimensions{0}, dataOrigin{0};
    std::int64_t occupancyHash = 0;
    int sourceTransformNodeId = 0, sourceShapeNodeId = 0, sourceModelDefinitionId = 0, sourceReferenceIndex = 0;

    BOOST_DESCRIBE_CLASS(VoxelAttachmentNodeSignature, (), (), (),
                         (isCaptured, asset, dimensions, dataOrigin, occupancyHash, sourceTransformNodeId,
                          sourceShapeNodeId, sourceModelDefinitionId, sourceReferenceIndex))
};

/// One member of a structure.
class VoxelAttachmentNode
{
public:
    VoxelAttachmentNode() = default;

    explicit VoxelAttachmentNode(int id) : id(id) {}

    VoxelAttachmentNode(int id, DestructibleVoxels& destructible);

    /// Positive, and never used twice in a graph.
    int Id() const { return id; }

    const Engine::Ref<DestructibleVoxels>& Destructible() const { return destructible; }

    const VoxelAttachmentNodeSignature& BakedSignature() const { return bakedSignature; }

    void SetBakedSignature(VoxelAttachmentNodeSignature value) { bakedSignature = std::move(value); }

private:
    int id = 0;
    Engine::Ref<DestructibleVoxels> destructible;
    VoxelAttachmentNodeSignature bakedSignature;

    BOOST_DESCRIBE_CLASS(VoxelAttachmentNode, (), (), (), (id, destructible, bakedSignature))
};

/// What holds two members together: the cells that touch. They are stored packed, and unpacked when somebody asks for
/// them; older files have a plain list, which counts when it isn't empty.
class VoxelAttachmentLink
{
public:
    using Contact = VoxelAttachmentContact;
    using Signature = VoxelAttachmentNodeSignature;

    VoxelAttachmentLink() = default;

    /// Between the nodes with these ids.
    VoxelAttachmentLink(int id, int nodeAId, int nodeBId) : id(id), nodeAId(nodeAId), nodeBId(nodeBId) {}

    int Id() const { return id; }

    int NodeAId() const { return nodeAId; }

    int NodeBId() const { return nodeBId; }

    VoxelAttachmentRequirements Requirements() const { return requirements; }

    void SetRequirements(VoxelAttachmentRequirements value) { requirements = value; }

    bool HasBakeData() const { return hasBakeData; }

    const Signature& BakedNodeA() const { return bakedNodeA; }

    const Signature& BakedNodeB() const { return bakedNodeB; }

    // These throw InvalidDataError for damaged data. The number is known without unpacking.
    int ContactCount() const;
    const std::vector<Contact>& Contacts() const;

    bool IsContactDataDecoded() const { return decoded.has_value(); }

    void SetBakedData(Signature nodeASignature, Signature nodeBSignature, std::vector<Contact> bakedContacts);

    bool HasLegacyContactData() const { return !contacts.empty(); }

    /// Packs a plain list. False when there is none.
    bool UpgradeLegacyContactData();

private:
    void Commit(std::vector<Contact> nextContacts);

    int id = 0, nodeAId = 0, nodeBId = 0;
    VoxelAttachmentRequirements requirements = VoxelAttachmentRequirements::None;
    bool hasBakeData = false;
    Signature bakedNodeA, bakedNodeB;
    std::vector<Contact> contacts; // the plain list
    std::string encodedContacts;   // VoxelAttachmentContactCodec
    int encodedContactCount = 0;
    mutable std::optional<std::vector<Contact>> decoded;

    BOOST_DESCRIBE_CLASS(VoxelAttachmentLink, (), (), (),
                         (id, nodeAId, nodeBId, requirements, hasBakeData, bakedNodeA, bakedNodeB, contacts,
                          encodedContacts, encodedContactCount))
};

} // namespace Cindrel

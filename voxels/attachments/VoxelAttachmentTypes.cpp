/*
 * Records what a link between two voxel objects was made for, and keeps its contacts in packed
 * form. A signature copies the identifying values of a model and later compares them with the
 * model's present ones. A link reads its contacts from the plain list if that has any, otherwise
 * from the encoded text, which it unpacks once and keeps. All writing goes through Commit, which
 * leaves the encoded text, its count and the unpacked copy in agreement and the plain list empty.
 */
#include "voxels/attachments/VoxelAttachmentTypes.h"

#include "engine/core/Errors.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/attachments/VoxelAttachmentContactCodec.h"

namespace Cindrel
{

using namespace Engine;

VoxelAttachmentNodeSignature VoxelAttachmentNodeSignature::Capture(const std::shared_ptr<VoxModelAsset>& sourceAsset)
{
    VoxelAttachmentNodeSignature signature;
    if (!sourceAsset) return signature;
    signature.isCaptured = true;
    signature.asset = sourceAsset;
    signature.dimensions = {sourceAsset->SizeX(), sourceAsset->SizeY(), sourceAsset->SizeZ()};
    signature.dataOrigin = sourceAsset->DataOrigin();
    signature.occupancyHash = sourceAsset->OccupancyHash();
    signature.sourceTransformNodeId = sourceAsset->SourceTransformNodeId();
    signature.sourceShapeNodeId = sourceAsset->SourceShapeNodeId();
    signature.sourceModelDefinitionId = sourceAsset->SourceModelDefinitionId();
    signature.sourceReferenceIndex = sourceAsset->SourceReferenceIndex();
    return signature;
}

bool VoxelAttachmentNodeSignature::Matches(const std::shared_ptr<VoxModelAsset>& sourceAsset) const
{
    // Two empty signatures are equal, so without the flag one that was never captured would match
    // a missing asset.
    return isCaptured && *this == Capture(sourceAsset);
}

VoxelAttachmentNode::VoxelAttachmentNode(int id, DestructibleVoxels& destructible) : id(id), destructible(destructible)
{}

int VoxelAttachmentLink::ContactCount() const
{
    if (!contacts.empty()) return static_cast<int>(contacts.size());
    if (encodedContactCount < 0)
        throw InvalidDataError("Serialized voxel attachment contact count cannot be negative.");
    // The opposite case, a payload with a count of 0, passes here and is refused when DecodeBase64
    // compares the counts.
    if (encodedContacts.empty() && encodedContactCount != 0)
        throw InvalidDataError("Serialized voxel attachment contact payload is missing.");
    return encodedContactCount;
}

const std::vector<VoxelAttachmentContact>& VoxelAttachmentLink::Contacts() const
{
    if (!contacts.empty()) return contacts;
    // Filled on the first call. If decoding throws it stays empty, and the next call tries again.
    if (!decoded)
    {
        const int count = ContactCount();
        decoded = encodedContacts.empty() ? std::vector<Contact>()
                                          : VoxelAttachmentContactCodec::DecodeBase64(encodedContacts, count);
    }
    return *decoded;
}

void VoxelAttachmentLink::SetBakedData(Signature nodeASignature, Signature nodeBSignature,
                                       std::vector<Contact> bakedContacts)
{
    // Comes first because it can throw; the link then keeps its old signatures along with its old
    // contacts.
    Commit(std::move(bakedContacts));
    bakedNodeA = std::move(nodeASignature);
    bakedNodeB = std::move(nodeBSignature);
    hasBakeData = true;
}

bool VoxelAttachmentLink::UpgradeLegacyContactData()
{
    if (contacts.empty()) return false;
    // Passes a copy, since Commit clears the member itself.
    Commit(contacts);
    return true;
}

/// Changes nothing when the contacts can't be packed.
void VoxelAttachmentLink::Commit(std::vector<Contact> nextContacts)
{
    // Encoding is done before any other field changes, and the count is read before the list is
    // moved away.
    encodedContacts = VoxelAttachmentContactCodec::EncodeBase64(nextContacts);
    encodedContactCount = static_cast<int>(nextContacts.size());
    decoded = std::move(nextContacts);
    // Both readers prefer the plain list, so leaving it filled would hide the new contacts.
    contacts.clear();
}

} // namespace Cindrel

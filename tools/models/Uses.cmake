set(uses voxels)

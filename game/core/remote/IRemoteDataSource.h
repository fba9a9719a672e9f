#pragma once

namespace KV
{

/// Where a value comes from that the publisher decides from afar.
template <class T>
class IRemoteDataSource
{
public:
    virtual ~IRemoteDataSource() = default;

    /// As it arrived.
    virtual T DataSource() const = 0;
};

} // namespace KV

// Copies the packaged content into the folder for downloaded content, using a worker thread.
#pragma once
#include <functional>
#include <memory>
#include <thread>

#include "Entity/System/Package/ClientInfo.pb.h"
#include "engine/Object.h"

namespace qorv::updater {

class ContentExtractor : public engine::Object {
public:
    using ContentVersion = pb::entity::system::package::ContentVersion;

    /// Both callbacks run on the main thread. `finishedCallback` may release the extractor.
    ContentExtractor(const ContentVersion& version, std::function<void(bool ok)> finishedCallback,
                     std::function<void(float percent)> progressCallback);

    /// Starts copying. Further calls have no effect.
    void extract();
    float progressInPercent() const;

protected:
    /// Cancels the extraction, but waits until the current file has been copied.
    ~ContentExtractor() override;

private:
    struct Job;
    void dispatch(float);

    std::function<void(bool)> finishedCallback_;
    std::function<void(float)> progressCallback_;
    std::shared_ptr<Job> job_;  // shared with the worker thread
    std::thread thread_;
};

}  // namespace qorv::updater

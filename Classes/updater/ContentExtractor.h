// Copies the content that came with the application to where downloaded content lies, on a thread of its own.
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

    /// Both are called on the main thread. The finished callback may drop the extractor.
    ContentExtractor(const ContentVersion& version, std::function<void(bool ok)> finished,
                     std::function<void(float percent)> progress);

    /// Once.
    void extract();
    float progressInPercent() const;

protected:
    /// Waits for the file that is being copied.
    ~ContentExtractor() override;

private:
    struct Job;
    void dispatch(float);

    std::function<void(bool)> finished_;
    std::function<void(float)> progress_;
    std::shared_ptr<Job> job_;  // shared with the thread
    std::thread thread_;
};

}  // namespace qorv::updater

// Tests that no orders or other saved data are lost if the application is killed. Most tests kill it before each of its
// system calls in turn and then start it again.
#include <linux/limits.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <set>
#include <sstream>

#include "Entity/System/Package/ClientInfo.pb.h"
#include "JavaBridge.h"
#include "Stores.h"
#include "channel/Script.h"
#include "global_data/AnnouncementStorage.h"
#include "support/Folder.h"
#include "third_party_platform/AnySdkPlatformSdk.h"
#include "updater/FileDownload.h"
#include "updater/UpdateUtils.h"

namespace {

constexpr int kNever = 0;

/// Fixture that runs the application in child processes. They are created with `fork()`, which copies only the current
/// thread, so the test process must not start servers or other threads.
class KilledApplication : public testing::Test {
protected:
    KilledApplication() {
        folder = support::makeFolder("kill");
        engine::Files::instance().setPackageRoot(folder / "package");
        engine::Files::instance().setWritableFolder(folder / "own");
        const auto java = std::make_shared<engine::FakeJava>();
        java->setResult(android::kUtilityClass, "getSdPath", "()Ljava/lang/String;", folder.string());
        engine::setJavaInvoker(java);
    }
    ~KilledApplication() override { std::filesystem::remove_all(folder); }
    void SetUp() override {
        if (!canTrace()) GTEST_SKIP() << "this system doesn't allow ptrace";
    }

    static bool canTrace() {
        const pid_t child = fork();
        if (child == 0) {
            if (ptrace(PTRACE_TRACEME, 0, 0, 0) != 0) _exit(1);
            raise(SIGSTOP);
            _exit(0);
        }
        int status = 0;
        if (waitpid(child, &status, 0) != child || !WIFSTOPPED(status)) return false;
        ptrace(PTRACE_SETOPTIONS, child, 0, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
        ptrace(PTRACE_SYSCALL, child, 0, 0);
        __ptrace_syscall_info info{};
        const bool stopped = waitpid(child, &status, 0) == child && WIFSTOPPED(status);
        const bool told = stopped && ptrace(__ptrace_request(PTRACE_GET_SYSCALL_INFO), child, sizeof info, &info) > 0;
        kill(child, SIGKILL);
        waitpid(child, &status, 0);
        return told;
    }

    struct Run {
        bool killed = false;
        std::set<std::string> told{};  // messages that the application sent to the test
        std::vector<long> calls{};     // system call numbers, such as `SYS_write`, in order
    };

    /// Runs the application in a child process. If `killBefore` is a number n, kills the process just before its n-th
    /// system call.
    template <class Application>
    static Run run(Application application, int killBefore = kNever) {
        int pipeEnds[2];
        EXPECT_EQ(pipe(pipeEnds), 0);
        const pid_t child = fork();
        if (child == 0) {
            close(pipeEnds[0]);
            ptrace(PTRACE_TRACEME, 0, 0, 0);
            raise(SIGSTOP);
            logIn(1, 1001);
            application([end = pipeEnds[1]](const std::string& word) {
                const std::string line = word + "\n";
                if (write(end, line.data(), line.size()) < 0) abort();
            });
            _exit(0);
        }
        close(pipeEnds[1]);
        Run result;
        int status = 0;
        waitpid(child, &status, 0);
        ptrace(PTRACE_SETOPTIONS, child, 0, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
        int signal = 0;
        while (true) {
            ptrace(PTRACE_SYSCALL, child, 0, signal);
            waitpid(child, &status, 0);
            if (!WIFSTOPPED(status)) break;
            const bool atCall = WSTOPSIG(status) == (SIGTRAP | 0x80);
            signal = atCall ? 0 : WSTOPSIG(status);
            __ptrace_syscall_info info{};
            ptrace(__ptrace_request(PTRACE_GET_SYSCALL_INFO), child, sizeof info, &info);
            if (!atCall || info.op != PTRACE_SYSCALL_INFO_ENTRY) continue;
            result.calls.push_back(long(info.entry.nr));
            if (int(result.calls.size()) != killBefore) continue;
            kill(child, SIGKILL);
            waitpid(child, &status, 0);
            result.killed = true;
            break;
        }
        EXPECT_TRUE(result.killed || (WIFEXITED(status) && WEXITSTATUS(status) == 0));
        std::string text(PIPE_BUF, '\0');
        text.resize(std::size_t(std::max<ssize_t>(0, read(pipeEnds[0], text.data(), text.size()))));
        close(pipeEnds[0]);
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) result.told.insert(line);
        return result;
    }

    using Tell = std::function<void(const std::string&)>;
    /// Starts the application again and returns the orders that its next data sync would send.
    static std::set<std::string> ordersOnTheDevice() {
        return run([](const Tell& tell) {
                   for (const std::string& order : queuedOrders()) tell(order);
               })
            .told;
    }

    std::filesystem::path folder;
};

TEST_F(KilledApplication, OrderIsSavedBeforePaymentIsReported) {
    std::set<std::string> known;
    int call = 0;
    for (Run payment{.killed = true}; payment.killed;) {
        ++call;
        payment = run(
            [](const Tell& tell) {
                engine::setWallClock([] { return std::chrono::system_clock::from_time_t(1'700'000'000); });
                channel::script().answers.clear();
                third_party_platform::PluginChannel::getInstance()->loadPlugins();
                third_party_platform::sharedPlatformSdk()->pay(kDiamonds, "", 6, "", "", [&](bool ok) {
                    if (ok) tell(channel::script().order);
                });
                channel::tellPayment(0);
            },
            call);
        known.merge(payment.told);
        const auto found = ordersOnTheDevice();
        ASSERT_TRUE(std::includes(found.begin(), found.end(), known.begin(), known.end()))
            << "killed before system call " << call;
        known = found;
    }
    EXPECT_GT(call, 20) << "the application was killed too few times";
    EXPECT_GE(known.size(), 2u);
}

TEST_F(KilledApplication, FinishingOneOrderKeepsTheOthers) {
    const std::set<std::string> others = {"a", "b"};
    std::string finished = "c";
    const auto add = [&](const Tell&) {
        for (const std::string& order : {finished, std::string("a"), std::string("b")})
            PlayerStorage::instance().addOrderForProduct(order, kDiamonds, "receipt");
    };
    run(add);
    int call = 0;
    for (Run answer{.killed = true}; answer.killed;) {
        answer = run(
            [&](const Tell& tell) {
                third_party_platform::sharedPlatformSdk()->orderFinished(finished, true);
                tell("done");
            },
            ++call);
        const auto found = ordersOnTheDevice();
        ASSERT_TRUE(found == others || (found == std::set<std::string>{"a", "b", finished} && answer.told.empty()))
            << "killed before system call " << call;
        if (found != others) continue;
        finished += "c";
        run(add);
    }
    EXPECT_GT(call, 20) << "the application was killed too few times";
}

TEST_F(KilledApplication, KeepsPaymentReportedBeforeNextLogin) {
    run([](const Tell&) {
        third_party_platform::PluginChannel::getInstance()->loadPlugins();
        third_party_platform::sharedPlatformSdk()->pay(kDiamonds, "", 6, "", "", {});
    });
    run([](const Tell&) {
        logIn(0, 0);
        auto& platform = *third_party_platform::sharedPlatformSdk();
        static_cast<third_party_platform::AnySdkPlatformSdk&>(platform).handlePayment(true, {"late", "3", 6, {}});
    });
    EXPECT_EQ(ordersOnTheDevice(), std::set<std::string>{"late"});
}

TEST_F(KilledApplication, FilesAreSyncedBeforeAndAfterRename) {
    const std::string file = libraryPath("DLC/zh/file");
    ASSERT_TRUE(utility::IoKit::writeBinary(updater::FileDownload::temporaryPath(file), "new", 3));
    const std::function<void()> actions[] = {
        [] { PlayerStorage::instance().addOrderForProduct("paid", kDiamonds, "receipt"); },
        [] {
            pb::entity::game::user_data::GlobalAnnouncementTemplateStorage news;
            for (int i = 0; i < 200; ++i) sandbox::fillRequiredFields(*news.add_announcement_templates());
            global_data::AnnouncementStorage::instance().putTemplates(news.announcement_templates());
        },
        [&] { updater::FileDownload::rename(updater::FileDownload::temporaryPath(file), file); },
    };
    for (const auto& action : actions) {
        std::string order;
        for (const long call : run([&](const Tell&) { action(); }).calls) {
            if (call == SYS_fsync) order += "sync ";
#ifdef SYS_rename
            if (call == SYS_rename) order += "rename ";
#endif
            if (call == SYS_renameat || call == SYS_renameat2) order += "rename ";
        }
        EXPECT_EQ(order, "sync rename sync ")
            << "the content must be on disk before the rename, and the rename before the call returns";
    }
}

TEST_F(KilledApplication, PartlyRemovedContentHasNoVersion) {
    using updater::UpdateUtils;
    const std::string names[] = {"a", "updated_version.old", "zh/b", "zz"};
    pb::entity::system::package::ContentVersion version;
    version.set_language("zh");
    version.set_serial_no(9);
    int call = 0;
    for (Run removal{.killed = true}; removal.killed;) {
        for (const std::string& name : names)
            ASSERT_TRUE(utility::IoKit::writeBinary(UpdateUtils::pathForUpdateContent(name), "x", 1));
        ASSERT_TRUE(UpdateUtils::saveUpdatedContentVersion(version));
        removal = run([](const Tell&) { UpdateUtils::removeContent(); }, ++call);
        const auto exists = [](const std::string& name) {
            return std::filesystem::exists(UpdateUtils::pathForUpdateContent(name));
        };
        const bool isWhole = std::all_of(std::begin(names), std::end(names), exists);
        ASSERT_TRUE(isWhole || !exists("updated_version")) << "killed before system call " << call;
    }
    EXPECT_GT(call, 10) << "the application was killed too few times";
    EXPECT_FALSE(std::filesystem::exists(UpdateUtils::pathForUpdateContent("a")));
}

}  // namespace

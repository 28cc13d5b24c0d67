// Tests that no orders or other saved data are lost if the application is killed. Most tests run it many times: they
// kill the first run just before its first system call, the next run just before its second one, and so on.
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
#include "channel/Simulation.h"
#include "global_data/AnnouncementStorage.h"
#include "support/Folder.h"
#include "third_party_platform/AnySdkPlatformSdk.h"
#include "updater/FileDownload.h"
#include "updater/UpdateUtils.h"

namespace {

// Works as "don't kill" because `run` compares it with the count of system calls after adding one,
// so that count is at least 1.
constexpr int kNever = 0;

/// Fixture that runs the application in child processes. They are created with `fork()`, which copies only the current
/// thread, so the test process must not start servers or other threads.
class KilledApplication : public testing::Test {
protected:
    // The folders and the fake Java layer are set up in the test process. Each child gets them as
    // a copy through `fork()`, so all runs share the files in this folder.
    KilledApplication() {
        folder = support::createTemporaryFolder("kill");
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

    // Tries all tracing steps that `run` needs on a short-lived child: stop, set the options,
    // continue to a system call and query its details. Some systems allow only a part of this, so
    // checking the first step wouldn't be enough.
    static bool canTrace() {
        const pid_t child = fork();
        if (child == 0) {
            if (ptrace(PTRACE_TRACEME, 0, 0, 0) != 0) _exit(1);
            // The child stops itself, which gives the parent time to set the options before
            // anything else runs.
            raise(SIGSTOP);
            _exit(0);
        }
        int status = 0;
        // If tracing was refused, the child has already exited and this wait has collected it, so
        // no cleanup is needed.
        if (waitpid(child, &status, 0) != child || !WIFSTOPPED(status)) return false;
        // The first option marks stops at system calls, so that they differ from real signals. The
        // second one kills the child if the test process ends early.
        ptrace(PTRACE_SETOPTIONS, child, 0, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
        ptrace(PTRACE_SYSCALL, child, 0, 0);
        __ptrace_syscall_info info{};
        const bool isStopped = waitpid(child, &status, 0) == child && WIFSTOPPED(status);
        const bool hasSystemCallInfo =
            isStopped && ptrace(__ptrace_request(PTRACE_GET_SYSCALL_INFO), child, sizeof info, &info) > 0;
        kill(child, SIGKILL);
        waitpid(child, &status, 0);
        return hasSystemCallInfo;
    }

    // `killed` is false if the application reached its own end. The loops in the tests use this to
    // stop: no system call is left to kill it at.
    struct Run {
        bool killed = false;
        std::set<std::string> reports{};  // messages that the application sent to the test
        std::vector<long> calls{};        // system call numbers, such as `SYS_write`, in order
    };

    /// Runs the application in a child process. If `killBefore` is a number n, kills the process just before its n-th
    /// system call.
    template <class Application>
    static Run run(Application application, int killBefore = kNever) {
        int pipeEnds[2];
        EXPECT_EQ(pipe(pipeEnds), 0);
        // The child starts with a copy of the test's memory, which earlier children couldn't
        // change. Only files carry data from one run to the next, as with a real restart.
        const pid_t child = fork();
        if (child == 0) {
            close(pipeEnds[0]);
            ptrace(PTRACE_TRACEME, 0, 0, 0);
            raise(SIGSTOP);
            // The login comes after the stop, so its system calls are counted and can be the point
            // of the kill too.
            logIn(kPlayer);
            application([end = pipeEnds[1]](const std::string& word) {
                // Each report is one line, written directly to the pipe without a buffer. It
                // therefore reaches the test even if the process is killed at the next system
                // call.
                const std::string line = word + "\n";
                if (write(end, line.data(), line.size()) < 0) abort();
            });
            // `_exit` skips destructors and exit handlers. Nothing gets saved on the way out, so
            // the application must have saved its data by itself.
            _exit(0);
        }
        // The parent must close its copy of the write end. Otherwise the `read` below would wait
        // forever if the child reported nothing.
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
            // With the option set above, a stop at a system call shows SIGTRAP with the bit 0x80:
            // 5 becomes 133. Any other stop is a signal, which is passed on to the child when it
            // continues.
            const bool isAtSystemCall = WSTOPSIG(status) == (SIGTRAP | 0x80);
            signal = isAtSystemCall ? 0 : WSTOPSIG(status);
            __ptrace_syscall_info info{};
            ptrace(__ptrace_request(PTRACE_GET_SYSCALL_INFO), child, sizeof info, &info);
            // A system call stops the child twice, on entry and on return. Counting only entries
            // gives each call one number.
            if (!isAtSystemCall || info.op != PTRACE_SYSCALL_INFO_ENTRY) continue;
            result.calls.push_back(long(info.entry.nr));
            if (int(result.calls.size()) != killBefore) continue;
            // The kernel hasn't carried out the call yet at this stop, so the n-th call has no
            // effect, while all calls before it have.
            kill(child, SIGKILL);
            waitpid(child, &status, 0);
            result.killed = true;
            break;
        }
        // A run that wasn't killed must end normally. A crash would otherwise look like the end of
        // the loop.
        EXPECT_TRUE(result.killed || (WIFEXITED(status) && WEXITSTATUS(status) == 0));
        // The child has ended, so one `read` gets what it wrote, up to `PIPE_BUF` bytes. The
        // reports of one run must fit in that size. A failed read counts as no reports.
        std::string text(PIPE_BUF, '\0');
        text.resize(std::size_t(std::max<ssize_t>(0, read(pipeEnds[0], text.data(), text.size()))));
        close(pipeEnds[0]);
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) result.reports.insert(line);
        return result;
    }

    using Report = std::function<void(const std::string&)>;
    /// Starts the application again and returns the orders that its next data sync would send.
    static std::set<std::string> ordersOnDevice() {
        // A new process has no memory of the earlier run, so it finds only the orders that reached
        // the disk.
        return run([](const Report& report) {
                   for (const std::string& order : queuedOrders()) report(order);
               })
            .reports;
    }

    std::filesystem::path folder;
};

// Kills the payment one system call later in each run. After each kill, a new process must find
// all orders that were reported as paid so far. An order may also be found without a report, if
// the kill came between saving and reporting, so the test checks for a subset and not for
// equality.
TEST_F(KilledApplication, OrderIsSavedBeforePaymentIsReported) {
    std::set<std::string> savedOrders;
    int callNumber = 0;
    // The initial `killed = true` only lets the loop start. It ends with the first run that
    // finishes by itself.
    for (Run payment{.killed = true}; payment.killed;) {
        ++callNumber;
        payment = run(
            [](const Report& report) {
                // The clock shows the same time in each run, yet the last check expects at least
                // two different orders. The order IDs can't depend on the time alone.
                engine::setWallClock([] { return std::chrono::system_clock::from_time_t(1'700'000'000); });
                channel::simulation().responses.clear();
                third_party_platform::PluginChannel::getInstance()->loadPlugins();
                third_party_platform::sharedPlatformSdk()->pay(kDiamonds, "", 6, "", "", [&](bool ok) {
                    if (ok) report(channel::simulation().order);
                });
                channel::reportPaymentResult(kPaid);
            },
            callNumber);
        savedOrders.merge(payment.reports);
        const auto foundOrders = ordersOnDevice();
        ASSERT_TRUE(std::includes(foundOrders.begin(), foundOrders.end(), savedOrders.begin(), savedOrders.end()))
            << "killed before system call " << callNumber;
        // Orders that were found without a report count from now on too: once on disk, an order
        // must not disappear in a later run.
        savedOrders = foundOrders;
    }
    EXPECT_GT(callNumber, 20) << "the application was killed too few times";
    EXPECT_GE(savedOrders.size(), 2u);
}

// Checks that finishing an order either happens completely or not at all. The other two orders
// must be there after each kill.
TEST_F(KilledApplication, FinishingOneOrderKeepsTheOthers) {
    const std::set<std::string> otherOrders = {"a", "b"};
    std::string finishedOrder = "c";
    const auto addAllOrders = [&](const Report&) {
        for (const std::string& order : {finishedOrder, std::string("a"), std::string("b")})
            PlayerStorage::instance().addOrderForProduct(order, kDiamonds, "receipt");
    };
    run(addAllOrders);
    int callNumber = 0;
    for (Run finishingRun{.killed = true}; finishingRun.killed;) {
        finishingRun = run(
            [&](const Report& report) {
                third_party_platform::sharedPlatformSdk()->orderFinished(finishedOrder, true);
                // Sent only after `orderFinished` has returned, so this report means that the
                // removal must be on disk.
                report("done");
            },
            ++callNumber);
        const auto foundOrders = ordersOnDevice();
        // There are two valid results: the order is gone, or all three orders are still there and
        // "done" wasn't reported. Anything else means a lost order or a removal that was promised
        // but not saved.
        const bool isOrderFinished = foundOrders == otherOrders;
        const bool areAllOrdersKept = foundOrders == std::set<std::string>{"a", "b", finishedOrder};
        ASSERT_TRUE(isOrderFinished || (areAllOrdersKept && finishingRun.reports.empty()))
            << "killed before system call " << callNumber;
        // If the order is still there, the next run can use it again. Otherwise the set is
        // completed with a new ID: "c", then "cc" and so on.
        if (!isOrderFinished) continue;
        finishedOrder += "c";  // use a new ID, because a finished order can't be added again
        run(addAllOrders);
    }
    EXPECT_GT(callNumber, 20) << "the application was killed too few times";
}

TEST_F(KilledApplication, KeepsPaymentReportedBeforeNextLogin) {
    // The first run starts a payment and ends without a result. The second one gets the result
    // while no player is logged in. The third, in `ordersOnDevice`, logs in again and must find
    // the order.
    run([](const Report&) {
        third_party_platform::PluginChannel::getInstance()->loadPlugins();
        third_party_platform::sharedPlatformSdk()->pay(kDiamonds, "", 6, "", "", {});
    });
    run([](const Report&) {
        // `run` has already logged the player in, so this call is needed to get the state without
        // a player.
        logIn(kNoPlayer);
        auto& platform = *third_party_platform::sharedPlatformSdk();
        // Passes the result directly to the platform class. The cast isn't checked, so the shared
        // SDK object must really have this type.
        static_cast<third_party_platform::AnySdkPlatformSdk&>(platform).handlePayment(true, {"late", "3", 6, {}});
    });
    EXPECT_EQ(ordersOnDevice(), std::set<std::string>{"late"});
}

// Records the system calls of three different ways to replace a file and reduces them to syncs and
// renames. The login inside `run` is recorded too, so it must not sync or rename anything itself.
TEST_F(KilledApplication, FilesAreSyncedBeforeAndAfterRename) {
    const std::string file = libraryPath("DLC/zh/file");
    // The temporary file is written in the test process, so that the traced run contains only the
    // rename and its syncs.
    ASSERT_TRUE(utility::IoKit::writeBinary(updater::FileDownload::temporaryPath(file), "new", 3));
    const std::function<void()> actions[] = {
        [] { PlayerStorage::instance().addOrderForProduct("paid", kDiamonds, "receipt"); },
        [] {
            pb::entity::game::user_data::GlobalAnnouncementTemplateStorage news;
            // All 200 entries must be written together. One write for each entry would repeat the
            // expected sequence.
            for (int i = 0; i < 200; ++i) sandbox::fillRequiredFields(*news.add_announcement_templates());
            global_data::AnnouncementStorage::instance().putTemplates(news.announcement_templates());
        },
        [&] { updater::FileDownload::rename(updater::FileDownload::temporaryPath(file), file); },
    };
    for (const auto& action : actions) {
        std::string callNames;
        for (const long systemCall : run([&](const Report&) { action(); }).calls) {
            if (systemCall == SYS_fsync) callNames += "sync ";
#ifdef SYS_rename
            // Some architectures, such as arm64, have no plain rename call, so its number may be
            // undefined. The C library uses one of the variants below there.
            if (systemCall == SYS_rename) callNames += "rename ";
#endif
            if (systemCall == SYS_renameat || systemCall == SYS_renameat2) callNames += "rename ";
        }
        EXPECT_EQ(callNames, "sync rename sync ")
            << "the content must be on disk before the rename, and the rename before the call returns";
    }
}

// Content that is only partly removed must not look like a complete version. The version file
// therefore has to go before any other file, wherever the kill happens.
TEST_F(KilledApplication, PartlyRemovedContentHasNoVersion) {
    using updater::UpdateUtils;
    // The names sort before and after `updated_version`, one begins with it and one is in a
    // subfolder. A removal that simply follows the folder order would thus be noticed.
    const std::string names[] = {"a", "updated_version.old", "zh/b", "zz"};
    pb::entity::system::package::ContentVersion version;
    version.set_language("zh");
    version.set_serial_no(9);
    int callNumber = 0;
    for (Run removal{.killed = true}; removal.killed;) {
        // Create all files again, because the previous run may have removed some of them before it
        // was killed.
        for (const std::string& name : names)
            ASSERT_TRUE(utility::IoKit::writeBinary(UpdateUtils::pathForUpdateContent(name), "x", 1));
        ASSERT_TRUE(UpdateUtils::saveUpdatedContentVersion(version));
        removal = run([](const Report&) { UpdateUtils::removeContent(); }, ++callNumber);
        const auto exists = [](const std::string& name) {
            return std::filesystem::exists(UpdateUtils::pathForUpdateContent(name));
        };
        const bool isContentComplete = std::all_of(std::begin(names), std::end(names), exists);
        ASSERT_TRUE(isContentComplete || !exists("updated_version")) << "killed before system call " << callNumber;
    }
    EXPECT_GT(callNumber, 10) << "the application was killed too few times";
    // The last run wasn't killed, so its removal must be complete.
    EXPECT_FALSE(std::filesystem::exists(UpdateUtils::pathForUpdateContent("a")));
}

}  // namespace

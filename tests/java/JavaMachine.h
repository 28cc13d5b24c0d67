// Fixture with a real Java virtual machine (JVM), which checks each JNI call.
#pragma once
#include <gtest/gtest.h>
#include <jni.h>

#include <string>
#include <vector>

class JavaMachine : public testing::Test {
protected:
    JavaMachine();
    /// Fails the test if the virtual machine has reported incorrect use of JNI.
    ~JavaMachine() override;

    /// Runs the Java host application with this script and these command-line options. It uses the client's library and
    /// a temporary folder. Returns the exit status.
    int runHost(const std::string& script, std::vector<std::string> options = {});
    std::string path(const std::string& name) const { return folder_ + "/" + name; }

    JavaVM* machine = nullptr;
    JNIEnv* env = nullptr;  // JNI environment of the thread that runs the test

private:
    std::string folder_;
};

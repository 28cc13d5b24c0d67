// A real Java virtual machine within the test, which checks each native call.
#pragma once
#include <gtest/gtest.h>
#include <jni.h>

#include <string>
#include <vector>

class JavaMachine : public testing::Test {
protected:
    JavaMachine();
    /// Nothing may have been wrong in the use of JNI.
    ~JavaMachine() override;

    /// Runs the Java host as its command line does, with the client's library, in a folder of this test. The exit
    /// status.
    int runHost(const std::string& script, std::vector<std::string> options = {});
    std::string path(const std::string& name) const { return folder_ + "/" + name; }

    JavaVM* machine = nullptr;
    JNIEnv* env = nullptr;  // this thread's

private:
    std::string folder_;
};

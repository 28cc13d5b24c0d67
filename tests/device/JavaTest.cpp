/*
 * Checks that callJava() finds a method by class, name and signature through the invoker that was
 * set last. FakeJava plays the invoker: it holds a table of fixed results and functions, and
 * records calls. The invoker is shared by the whole process, so the test starts without one and
 * removes its own at the end.
 */
#include <gmock/gmock.h>

#include "engine/Java.h"

using namespace engine;
using testing::ElementsAre;
using testing::Optional;

TEST(Java, FindsAMethodByClassNameAndSignature) {
    EXPECT_EQ(callJava("Utility", "getModel", "()I"), std::nullopt) << "calls must fail before an invoker is set";

    const auto table = std::make_shared<FakeJava>();
    setJavaInvoker(table);
    table->setResult("Utility", "getModel", "()Ljava/lang/String;", std::string("phone"));
    table->set("Utility", "open", "(Ljava/lang/String;)V",
               [](const std::vector<JavaValue>& arguments) -> std::optional<JavaValue> {
                   // Returning no value simulates a Java exception.
                   if (std::get<std::string>(arguments.at(0)).empty()) return std::nullopt;
                   // A void method returns std::monostate, so that a successful call without a
                   // result differs from a failed one, which returns an empty optional.
                   return std::monostate();
               });

    EXPECT_THAT(callJava("Utility", "getModel", "()Ljava/lang/String;"), Optional(JavaValue(std::string("phone"))));
    EXPECT_EQ(callJava("Utility", "getModel", "()I"), std::nullopt);
    EXPECT_EQ(callJava("Other", "getModel", "()Ljava/lang/String;"), std::nullopt);
    EXPECT_TRUE(callJava("Utility", "open", "(Ljava/lang/String;)V", {std::string("a")}));
    EXPECT_FALSE(callJava("Utility", "open", "(Ljava/lang/String;)V", {std::string()}));
    // The call that failed with an exception is recorded too, but the two calls without a matching
    // table entry are not.
    EXPECT_THAT(table->calls(), ElementsAre("Utility.getModel", "Utility.open", "Utility.open"));

    // No signature is given here: the name alone selects what is removed, and "open" stays
    // callable.
    table->remove("Utility", "getModel");
    EXPECT_EQ(callJava("Utility", "getModel", "()Ljava/lang/String;"), std::nullopt);
    EXPECT_TRUE(callJava("Utility", "open", "(Ljava/lang/String;)V", {std::string("a")}));
    setJavaInvoker(nullptr);
}

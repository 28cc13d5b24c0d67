/*
 * Checks that settings and the device secret survive a restart and that damage to their files is
 * handled. A test first stores values through runInEarlierProcess() and then reads them in its own
 * process, so they have to come from the file and not from memory. The store writes to
 * own/settings.kv and the secret is kept in own/.secret, both in the writable folder.
 */
#include "engine/Storage.h"

#include "Device.h"
#include "engine/SystemLog.h"

using engine::KeyValueStore;

class StorageTest : public Device {
protected:
    // The name with a space and the text with a colon, a space, a line break and Chinese
    // characters would break a file format that doesn't escape or measure its values.
    static void storeThreeValues() {
        KeyValueStore& store = KeyValueStore::instance();
        store.setText("a name", "战士: 1:2\n");
        store.setInteger("b number", -7);
        store.setFlag("c flag", true);
        EXPECT_TRUE(store.flush());
    }
};

TEST_F(StorageTest, ValuesPersistAcrossRestarts) {
    runInEarlierProcess(storeThreeValues);
    const KeyValueStore& store = KeyValueStore::instance();
    EXPECT_EQ(store.text("a name"), "战士: 1:2\n");
    EXPECT_EQ(store.integer("b number"), -7);
    EXPECT_TRUE(store.flag("c flag"));

    EXPECT_FALSE(store.has("missing"));
    EXPECT_EQ(store.text("missing", "usual"), "usual");
    EXPECT_EQ(store.integer("a name", 5), 5) << "the default is returned if the stored value is not a number";
    EXPECT_TRUE(store.flag("missing", true));
}

TEST_F(StorageTest, FlushBeforeFirstReadKeepsStoredValues) {
    runInEarlierProcess(storeThreeValues);
    // This process flushes before it has read or set anything. If the store wrote its still empty
    // contents, the saved values would be lost.
    runInEarlierProcess([] { EXPECT_TRUE(KeyValueStore::instance().flush()); });
    EXPECT_EQ(KeyValueStore::instance().integer("b number"), -7);
}

TEST_F(StorageTest, RecoversReadableValuesFromDamagedFile) {
    runInEarlierProcess(storeThreeValues);
    const std::string file = path("own/settings.kv");
    const auto fileContent = *engine::Files::instance().read(file);
    // "c flag" has 6 characters, so the file ends with the key and lacks its value. The check
    // below relies on "b number" being stored before it.
    writeFile("own/settings.kv",
              fileContent.substr(0, fileContent.find("c flag") + 6));  // truncates the file right after a key
    EXPECT_EQ(KeyValueStore::instance().integer("b number"), -7);
    EXPECT_FALSE(KeyValueStore::instance().has("c flag"));
    EXPECT_TRUE(std::filesystem::exists(file + ".damaged"));
    EXPECT_EQ(engine::systemLogLines().size(), 1u);
}

TEST_F(StorageTest, DeviceSecretIsRandomPersistentAndPrivate) {
    runInEarlierProcess([] { EXPECT_EQ(engine::deviceSecret().size(), 32u); });
    const std::string secret = engine::deviceSecret();
    ASSERT_EQ(secret.size(), 32u);
    // The file holds exactly the 32 bytes of the secret, and only its owner may read or write it.
    EXPECT_EQ(engine::Files::instance().read(path("own/.secret")), secret);
    EXPECT_EQ(std::filesystem::status(path("own/.secret")).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

    // This folder doesn't exist yet, so saving fails. Once it exists, a new secret is created
    // there, because a secret belongs to the writable folder and isn't carried over from the
    // previous one.
    engine::Files::instance().setWritableFolder(path("another"));
    EXPECT_EQ(engine::deviceSecret(), "") << "a secret that can't be saved must not be used";
    std::filesystem::create_directory(path("another"));
    EXPECT_NE(engine::deviceSecret(), secret);
}

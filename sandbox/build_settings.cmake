# The sandbox's own values. They open nothing but the servers in this folder.
# In these quotes CMake wants a backslash to be written as \\, and a semicolon in a key as \\;.
# Signing: a salt of 12 characters and four keys of 21, 18, 18 and 12, as the servers hold them.
set(SIGN_SALT "sandbox-salt")
set(SIGN_KEYS "sandbox-sign-key-0000" "sandbox-sign-key-1" "sandbox-sign-key-2" "sandbox-key3")

# Channel SDK: application key and secret, private key, address of the login verification.
set(CHANNEL_APP_KEY "00000000-5A4D-B0C0-0000-000000000001")
set(CHANNEL_APP_SECRET "5a4db0c05a4db0c05a4db0c05a4db0c0")
set(CHANNEL_PRIVATE_KEY "5A4DB0C05A4DB0C05A4DB0C05A4DB0C1")
set(CHANNEL_LOGIN_SERVER "http://127.0.0.1/channel/login")

# Packed textures: the four parts of their key, as 32-bit numbers; all 0 leaves them unencrypted.
set(TEXTURE_KEY_PARTS 0x5a4db0c0 0x11223344 0x55667788 0x99aabbcc)

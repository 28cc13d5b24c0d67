# Default build settings. These keys are only valid for the servers in this folder.
# In quoted strings, CMake requires \\ for a backslash. A semicolon in a key is written as \\;.
# Signing of requests: a salt of 12 characters, and four keys of 21, 18, 18 and 12 characters. The client and the
# servers must use the same values.
set(SIGN_SALT "sandbox-salt")
set(SIGN_KEYS "sandbox-sign-key-0000" "sandbox-sign-key-1" "sandbox-sign-key-2" "sandbox-key3")

# Channel SDK: application key and secret, private key, address of the login verification.
set(CHANNEL_APP_KEY "00000000-5A4D-B0C0-0000-000000000001")
set(CHANNEL_APP_SECRET "5a4db0c05a4db0c05a4db0c05a4db0c0")
set(CHANNEL_PRIVATE_KEY "5A4DB0C05A4DB0C05A4DB0C05A4DB0C1")
set(CHANNEL_LOGIN_SERVER "http://127.0.0.1/channel/login")

# Packed textures: the four parts of the encryption key, as 32-bit numbers. If all are 0, textures aren't encrypted.
set(TEXTURE_KEY_PARTS 0x5a4db0c0 0x11223344 0x55667788 0x99aabbcc)

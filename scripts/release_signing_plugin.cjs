const { withAppBuildGradle } = require('expo/config-plugins');

// Gradle reads the settings when it builds, so no password is ever written into the project.
const signing = `
android {
    if (System.getenv("VESK_KEYSTORE_FILE")) {
        signingConfigs.create("upload") {
            storeFile file(System.getenv("VESK_KEYSTORE_FILE"))
            storePassword System.getenv("VESK_KEYSTORE_PASSWORD")
            keyAlias System.getenv("VESK_KEY_ALIAS")
            keyPassword System.getenv("VESK_KEY_PASSWORD") ?: System.getenv("VESK_KEYSTORE_PASSWORD")
        }
    }
    buildTypes.release.signingConfig = signingConfigs.findByName("upload")
}
`;

/** A release is signed with the key that the settings name. Without one it stays unsigned: anyone has the debug key. */
module.exports = (config) =>
  withAppBuildGradle(config, (gradle) => {
    if (!gradle.modResults.contents.includes('VESK_KEYSTORE_FILE')) gradle.modResults.contents += signing;
    return gradle;
  });

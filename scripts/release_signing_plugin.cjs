const { withAppBuildGradle, withGradleProperties } = require('expo/config-plugins');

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

/** With the template's half of it, a release's lint step runs out of memory. */
const memory = '-Xmx4096m -XX:MaxMetaspaceSize=1024m';

/** A release is signed with the key that the settings name. Without one it stays unsigned: anyone has the debug key. */
module.exports = function prepareRelease(config) {
  const withMemory = withGradleProperties(config, (gradle) => {
    for (const property of gradle.modResults) if (property.key === 'org.gradle.jvmargs') property.value = memory;
    return gradle;
  });
  return withAppBuildGradle(withMemory, (gradle) => {
    if (!gradle.modResults.contents.includes('VESK_KEYSTORE_FILE')) gradle.modResults.contents += signing;
    return gradle;
  });
};

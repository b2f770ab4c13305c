const { AndroidConfig, withAndroidStyles } = require('expo/config-plugins');

const splashTheme = { name: 'Theme.App.SplashScreen', parent: 'Theme.SplashScreen' };
const themes = [AndroidConfig.Styles.getAppThemeGroup(), splashTheme];

/**
 * Over light pages and their splash picture the phone's clock and buttons would be white on white. React Native changes
 * them only in a window that is in front already, which a new one may not be yet. List it before expo-splash-screen.
 */
module.exports = function darkenSignsOfBars(config) {
  return withAndroidStyles(config, (mod) => {
    for (const parent of themes) {
      for (const name of ['android:windowLightStatusBar', 'android:windowLightNavigationBar']) {
        const item = { add: true, parent, name, value: 'true' };
        mod.modResults = AndroidConfig.Styles.assignStylesValue(mod.modResults, item);
      }
    }
    return mod;
  });
};

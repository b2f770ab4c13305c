const { AndroidConfig, withAndroidStyles } = require('expo/config-plugins');

const splashTheme = { name: 'Theme.App.SplashScreen', parent: 'Theme.SplashScreen' };

/** Over a light splash picture the phone's clock and buttons would be white on white. List it before expo-splash-screen. */
module.exports = function darkenBarsOverSplash(config) {
  return withAndroidStyles(config, (mod) => {
    for (const name of ['android:windowLightStatusBar', 'android:windowLightNavigationBar']) {
      const item = { add: true, parent: splashTheme, name, value: 'true' };
      mod.modResults = AndroidConfig.Styles.assignStylesValue(mod.modResults, item);
    }
    return mod;
  });
};

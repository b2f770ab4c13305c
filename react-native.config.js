// Has React Native's autolinking register the app's own package class for react-native-webrtc on
// Android.
module.exports = {
  dependencies: {
    'react-native-webrtc': {
      platforms: {
        android: {
          // Made by scripts/late_calling_plugin.cjs.
          packageImportPath: 'import app.vesk.calling.LateCallingPackage;',
          packageInstance: 'new LateCallingPackage()',
        },
      },
    },
  },
};

const { transformIgnorePatterns } = require('jest-expo/android/jest-preset');

/** Unit tests run the browser's halves of src/platform, so that the simulated phone is the one they drive. */
module.exports = {
  preset: 'jest-expo/android',
  resolver: '<rootDir>/scripts/jest_resolver.cjs',
  // These come as ES modules only.
  transformIgnorePatterns: transformIgnorePatterns.map((pattern) =>
    pattern.replace('(?!(', '(?!(@noble|@maplibre|@mapbox|pbf|'),
  ),
  setupFiles: ['<rootDir>/scripts/jest_setup.cjs', 'react-native-gesture-handler/jestSetup'],
  testMatch: ['<rootDir>/{src,local_service,scripts}/**/*.test.{ts,tsx}'],
  modulePathIgnorePatterns: ['<rootDir>/(dist|android|ios|\\.cache)/'],
};

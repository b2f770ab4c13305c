const { transform, transformIgnorePatterns } = require('jest-expo/android/jest-preset');

const code = '\\.[jt]sx?$';
const [babel, babelOptions] = transform[code];

/** Unit tests run the browser's halves of src/platform, so that the simulated phone is the one they drive. */
module.exports = {
  preset: 'jest-expo/android',
  resolver: '<rootDir>/scripts/jest_resolver.cjs',
  testEnvironment: '<rootDir>/scripts/jest_environment.cjs',
  // A file's first test also compiles what it loads late, which takes a busy machine a while.
  testTimeout: 30_000,
  // Jest has no `import()`, by which screens and languages are loaded.
  transform: { [code]: [babel, { ...babelOptions, plugins: ['@babel/plugin-transform-dynamic-import'] }] },
  // These come as ES modules only.
  transformIgnorePatterns: transformIgnorePatterns.map((pattern) =>
    pattern.replace('(?!(', '(?!(@noble|@maplibre|@mapbox|pbf|'),
  ),
  setupFiles: ['<rootDir>/scripts/jest_setup.cjs', 'react-native-gesture-handler/jestSetup'],
  testMatch: ['<rootDir>/{src,local_service,scripts}/**/*.test.{ts,tsx}'],
  modulePathIgnorePatterns: ['<rootDir>/(dist|android|ios|\\.cache)/'],
};

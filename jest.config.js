const { transform, transformIgnorePatterns } = require('jest-expo/android/jest-preset');

const code = '\\.[jt]sx?$';
const [babel, babelOptions] = transform[code];
// Components are compiled as for the app, so that a value which the React Compiler keeps too long is stale here too.
const caller = { ...babelOptions.caller, supportsReactCompiler: true };
const setupFiles = ['<rootDir>/scripts/jest_setup.cjs', 'react-native-gesture-handler/jestSetup'];

const shared = {
  preset: 'jest-expo/android',
  testEnvironment: '<rootDir>/scripts/jest_environment.cjs',
  // Jest has no `import()`, by which screens and languages are loaded.
  transform: { [code]: [babel, { ...babelOptions, caller, plugins: ['@babel/plugin-transform-dynamic-import'] }] },
  // These come as ES modules only.
  transformIgnorePatterns: transformIgnorePatterns.map((pattern) =>
    pattern.replace('(?!(', '(?!(@noble|@maplibre|@mapbox|pbf|'),
  ),
  setupFiles,
  modulePathIgnorePatterns: ['<rootDir>/(dist|android|ios|\\.cache)/'],
};

module.exports = {
  // A file's first test also compiles what it loads late. On a busy machine this and all waits last longer.
  testTimeout: 30_000,
  // Jest would leave one core to itself.
  maxWorkers: '100%',
  // A worker that has grown large takes the machine longer to end than Jest allows, hence a fresh one.
  workerIdleMemoryLimit: 200e6,
  projects: [
    {
      // The browser's halves of src/platform, so that the simulated phone is the one that the tests drive.
      ...shared,
      displayName: 'simulated',
      resolver: '<rootDir>/scripts/jest_resolver.cjs',
      testMatch: ['<rootDir>/{src,local_service,scripts}/**/*.test.{ts,tsx}'],
      testPathIgnorePatterns: ['\\.phone\\.test\\.'],
    },
    {
      // The phone's halves, over stand-ins for Android's own code.
      ...shared,
      displayName: 'phone',
      setupFilesAfterEnv: ['<rootDir>/src/test_kit/android/native_modules.ts'],
      testMatch: ['<rootDir>/src/**/*.phone.test.{ts,tsx}'],
    },
  ],
};

// Who may import whom. A comment says what to use instead; it is printed with the finding.
// Every other folder of src/ is an area, so a new one is checked from its first file.
const notAreas = 'platform|core_api|localisation|visual_kit|navigation|startup_update|app|test_kit';
const areas = `(?!(?:${notAreas})/)[^/]+`;
// What works alike on the phone and in the browser. Any other package belongs to src/platform.
const portablePackages =
  'react|react-native|react-native-(svg|safe-area-context|gesture-handler)|@react-navigation|@expo/vector-icons|expo-status-bar|zod|zustand|fflate|axios';
// The browser's twins import other files than the phone's, so `npm test` cruises once for each.
const twins = process.env.EXPO_OS === 'web' ? ['.web.ts', '.web.tsx'] : [];
const tests = '\\.test\\.tsx?$|^src/test_kit/';

/** Nothing of `from` may import anything of src/ that isn't in `allowed`. */
const layer = (name, from, allowed, comment) => ({
  name,
  severity: 'error',
  comment,
  from: { path: `^src/(${from})/`, pathNot: tests },
  to: { path: '^src/', pathNot: `^src/(${allowed})/` },
});

module.exports = {
  forbidden: [
    {
      name: 'no-cycles',
      severity: 'error',
      comment: 'Move what both sides need into a file of its own, or hand a function over at start.',
      from: {},
      to: { circular: true },
    },
    layer('platform-knows-nobody', 'platform', 'platform', 'src/platform takes what it needs as arguments.'),
    layer('core-api-on-platform', 'core_api', 'core_api|platform', 'Let the caller register a function instead.'),
    layer(
      'localisation-below-areas',
      'localisation',
      'localisation|core_api|platform',
      'Texts and regions know no screen and no area.',
    ),
    layer(
      'shared-below-areas',
      'visual_kit|navigation|startup_update',
      'visual_kit|navigation|startup_update|localisation|core_api|platform',
      'Hand what an area knows over as a prop or a route parameter.',
    ),
    {
      name: 'areas-below-app',
      severity: 'error',
      comment: 'To open a screen, use passengerNavigationRef from src/navigation/passenger_navigation.',
      from: { path: `^src/(${areas})/`, pathNot: tests },
      to: { path: '^src/app/' },
    },
    {
      name: 'rules-below-screens',
      severity: 'error',
      comment: 'A plain file (.ts) holds rules, stores or clients; what draws (.tsx) reads them, not the other way.',
      from: { path: `^src/(${areas})/.*\\.ts$`, pathNot: tests },
      to: { path: `^src/(${areas})/.*\\.tsx$` },
    },
    {
      name: 'phone-behind-platform',
      severity: 'error',
      comment:
        'Only src/platform touches the phone: use its module for this facility, or add one there. (A package that needs no phone joins `portablePackages`.)',
      from: { path: '^src/', pathNot: `^src/platform/|${tests}` },
      to: {
        path: '^node_modules/',
        pathNot: `^node_modules/(${portablePackages})/`,
        dependencyTypesNot: ['type-only'],
      },
    },
    {
      name: 'server-through-core-api',
      severity: 'error',
      comment: "Ask the company's server with `api` from src/core_api/core_client, others with createHttpClient.",
      from: { path: '^src/', pathNot: `^src/(platform|core_api)/|${tests}` },
      to: { path: '^node_modules/axios/', dependencyTypesNot: ['type-only'] },
    },
    {
      name: 'service-only-in-tests',
      severity: 'error',
      comment: 'The local service is no part of the app. Ask it over HTTP as the real one.',
      from: { path: '^src/', pathNot: tests },
      to: { path: '^(local_service|e2e|scripts)/' },
    },
    {
      name: 'test-kit-only-in-tests',
      severity: 'error',
      comment: 'src/test_kit is for tests.',
      from: { path: '^src/', pathNot: tests },
      to: { path: '^src/test_kit/' },
    },
    {
      name: 'declared-packages',
      severity: 'error',
      comment: 'Add the package to package.json.',
      from: { path: '^(src|local_service)/' },
      // "geojson" has types only.
      to: { dependencyTypes: ['npm-no-pkg', 'npm-unknown', 'unknown'], pathNot: '^geojson$' },
    },
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.json' },
    enhancedResolveOptions: {
      extensions: [...twins, '.ts', '.tsx', '.js', '.json', '.png'],
      exportsFields: ['exports'],
      conditionNames: ['react-native', 'import', 'require', 'default', 'types'],
    },
    exclude: { path: '\\.png$' },
  },
};

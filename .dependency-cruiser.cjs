// Who may import whom. A comment says what to use instead; it is printed with the finding.
const { existsSync, readdirSync } = require('node:fs');
const { join } = require('node:path');

/** The folders of src/ from the ground up. Each imports only those before it. */
const AREAS = [
  'platform',
  'toolkit',
  'core_api',
  'localisation',
  'location',
  'app_context',
  'visual_kit',
  'navigation',
  'startup_update',
  'route_guidance',
  'map_packs',
  'map_clients',
  'map_motion',
  'gates',
  'sign_in',
  'communication',
  'ride_request',
  'active_ride',
  'post_ride',
  'account',
  'marketplace',
  'app',
];
/** The same for the folders of src/marketplace. The workspace mounts all the others. */
const MARKETPLACE = [
  'texts',
  'runtime',
  'ui_kit',
  'discovery',
  'protocol',
  'collection',
  'onboarding',
  'buyer',
  'business',
  'workspace',
];

// What works alike on the phone and in the browser. Any other package belongs to src/platform.
const portablePackages =
  'react|react-native|react-native-(svg|safe-area-context|gesture-handler)|@react-navigation|@expo/vector-icons|@expo-google-fonts|expo-status-bar|zod|zustand|fflate|axios';
// The browser's twins import other files than the phone's, so `npm test` cruises once for each.
const twins = process.env.EXPO_OS === 'web' ? ['.web.ts', '.web.tsx'] : [];
const tests = '\\.test\\.tsx?$|^src/test_kit/';

/** One rule for each folder of `parent`: it imports none that stands after it. */
function inOrder(parent, order) {
  const root = join(__dirname, parent);
  const entries = existsSync(root) ? readdirSync(root) : [];
  const stray = entries.find((name) => name !== 'test_kit' && !name.startsWith('.') && !order.includes(name));
  if (stray) throw new Error(`${parent}/${stray} has no place in the order. Give it one in .dependency-cruiser.cjs.`);
  return order.slice(0, -1).map((folder, place) => ({
    name: `${folder}-in-order`,
    severity: 'error',
    comment: `${parent}/${folder} imports only the folders before it (ARCHITECTURE.md shows the order). Move what both need down, or take it as an argument or a prop. To open a screen, use passengerNavigationRef.`,
    from: { path: `^${parent}/${folder}/`, pathNot: tests },
    to: { path: `^${parent}/(${order.slice(place + 1).join('|')})/` },
  }));
}

const areas = '(?!(?:platform|localisation|visual_kit|app|test_kit)/)[^/]+';

module.exports = {
  forbidden: [
    {
      name: 'no-cycles',
      severity: 'error',
      comment: 'Move what both sides need into a file of its own, or hand a function over at start.',
      from: {},
      to: { circular: true },
    },
    ...inOrder('src', AREAS),
    ...inOrder('src/marketplace', MARKETPLACE),
    {
      name: 'marketplace-only-for-buyers',
      severity: 'error',
      comment:
        "The passenger's edition must evaluate nothing of the marketplace. Its doors src/app/screens/buyer_* and its texts are opened with import().",
      from: { path: '^(src/|index)', pathNot: `^src/(marketplace/|app/screens/buyer_)|${tests}` },
      to: { path: '^src/(marketplace/|app/screens/buyer_)', dependencyTypesNot: ['type-only', 'dynamic-import'] },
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
      name: 'browser-tests-on-top',
      severity: 'error',
      comment: 'The browser tests and the workbench stand on the local service and on src/test_kit, not the other way.',
      from: { path: '^(local_service|src/test_kit)/' },
      to: { path: '^e2e/' },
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

// Expo replaces these by its phone versions, whose native half tests don't have. Real requests need the real ones.
for (const name of ['fetch', 'structuredClone']) global[name] = global[`original${name}`] ?? global[name];
global.ReadableStream = require('node:stream/web').ReadableStream;
global.TextDecoder = require('node:util').TextDecoder;

// The simulated phone keeps its files and secrets in IndexedDB and opens real sockets.
require('fake-indexeddb/auto');
global.WebSocket = require('ws').WebSocket;

// One second, the library's own limit for `findBy` and `waitFor`, is too short for many a page.
const slowness = require('./lib/slowness.cjs');
const { getConfig } = require('@testing-library/react-native/build/config');
Object.defineProperty(getConfig(), 'asyncUtilTimeout', { get: () => 10_000 * slowness() });

// React Native's stand-in keeps a record of every call, and React reads the time at every step of its work.
const { now } = Date;
global.performance.now = () => now();

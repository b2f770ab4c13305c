// Expo replaces these by its phone versions, whose native half tests don't have. Real requests need the real ones.
for (const name of ['fetch', 'structuredClone']) global[name] = global[`original${name}`] ?? global[name];
global.ReadableStream = require('node:stream/web').ReadableStream;
global.TextDecoder = require('node:util').TextDecoder;

// The simulated phone keeps its files and secrets in IndexedDB and opens real sockets.
require('fake-indexeddb/auto');
global.WebSocket = require('ws').WebSocket;

// Each test process has a service address of its own, known before any module reads the configuration.
const origin = `http://127.0.0.1:${10000 + (process.pid % 20000)}`;
global.phoneConfiguration = {
  applicationId: 'app.vesk.passenger',
  versionName: '1.0.0',
  versionCode: 1,
  pageOrigin: origin,
  extra: { coreApiBaseUrl: `${origin}/api` },
};

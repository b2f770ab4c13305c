// `npm run dev`: Metro with hot reload and the local service behind one address.
import { spawn } from 'node:child_process';
import { startFront } from './lib/front.mjs';
import { installPackages } from './lib/install.mjs';

installPackages();
const port = Number(process.env.PORT ?? 8080);
// Not 8081: a phone's development build takes whatever is there for its own Metro.
const metroPort = port + 10;
const servicePort = port + 11;
const ofService = /^\/(api|ws|control|health|updates|uploads)(\/|\?|$)/;
const env = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', EXPO_OS: 'web', BROWSER: 'none' };

const children = [
  spawn('npx', ['--no-install', 'expo', 'start', '--web', '--port', String(metroPort)], {
    env,
    stdio: ['ignore', 'inherit', 'inherit'],
    detached: true,
  }),
  spawn(process.execPath, ['--import', 'tsx', '--watch-path=local_service', 'local_service/main.ts'], {
    env: { ...env, PORT: String(servicePort), STATIC_FOLDER: '' },
    stdio: ['ignore', 'ignore', 'inherit'],
  }),
];
const front = startFront(port, (path) => (ofService.test(path) ? servicePort : metroPort));
front.on('listening', () => console.log(`http://127.0.0.1:${port}`));
front.on('error', (error) => {
  const taken = error.code === 'EADDRINUSE';
  console.error(taken ? `Port ${port} is taken. Name another one, as in: PORT=9000 npm run dev` : error.message);
  process.exitCode = 1;
  end();
});

let ending = false;
function end() {
  if (ending) return;
  ending = true;
  front.close();
  front.closeAllConnections();
  // Metro runs below npx: end the whole group.
  try {
    process.kill(-children[0].pid, 'SIGTERM');
  } catch {}
  children[1].kill('SIGTERM');
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end);
for (const child of children) child.on('exit', end);

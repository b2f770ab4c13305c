// `npm start`: installs, builds and serves the app beside the local service.
import { spawn } from 'node:child_process';
import { installPackages } from './lib/install.mjs';
import { buildForBrowser, webFolder } from './lib/web_build.mjs';

try {
  installPackages();
  await buildForBrowser();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
const service = spawn(process.execPath, ['--import', 'tsx', 'local_service/main.ts'], {
  env: { ...process.env, STATIC_FOLDER: webFolder },
  stdio: 'inherit',
});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => service.kill(signal));
service.on('exit', (code) => process.exit(code ?? 0));

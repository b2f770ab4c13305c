// `npm start`: installs, builds and serves the app beside the local service. `npm run workbench`: the workbench too.
import { spawn } from 'node:child_process';
import { installPackages } from './lib/install.mjs';
import { buildForBrowser, buildWorkbench, webFolder, workbenchFolder } from './lib/web_build.mjs';

const withWorkbench = process.argv[2] === 'workbench';

try {
  installPackages();
  await buildForBrowser();
  if (withWorkbench) await buildWorkbench();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
const service = spawn(process.execPath, ['--import', 'tsx', 'local_service/main.ts'], {
  env: { ...process.env, STATIC_FOLDER: webFolder, WORKBENCH_FOLDER: withWorkbench ? workbenchFolder : '' },
  stdio: 'inherit',
});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => service.kill(signal));
service.on('exit', (code) => process.exit(code ?? 0));

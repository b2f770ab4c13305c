// Runs a benchmark of this folder, on a fresh clone too: its packages must be there before it is loaded.
import { spawnSync } from 'node:child_process';
import { installPackages } from './lib/install.mjs';

installPackages();
const { status } = spawnSync(process.execPath, ['--import', 'tsx', `scripts/${process.argv[2]}`], { stdio: 'inherit' });
process.exit(status ?? 1);

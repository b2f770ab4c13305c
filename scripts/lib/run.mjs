import { spawn } from 'node:child_process';
import { resolve as pathOf } from 'node:path';

/** Keeps Expo's commands off the network and from asking questions. */
export const quietExpo = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' };

/**
 * Runs a program of the project's packages. Resolves with what it printed, which `show` also passes on as it comes;
 * rejects when it fails.
 */
export function run(command, args, { cwd, env = {}, show = true } = {}) {
  return new Promise((resolve, reject) => {
    const child = spawn(pathOf('node_modules/.bin', command), args, {
      cwd,
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
      shell: process.platform === 'win32',
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding('utf8').on('data', (text) => {
        output += text;
        if (show) process.stdout.write(text);
      });
    }
    child.on('error', reject);
    child.on('close', (code) => {
      if (code === 0) resolve(output);
      else
        reject(
          Object.assign(new Error(`${command} ${args.join(' ')} ended with code ${code}`), { output, shown: show }),
        );
    });
  });
}

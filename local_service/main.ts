/*
 * Starts the local service from environment variables, prints the addresses at which its sides can
 * be opened, and closes it on a signal to stop. Any failure to start ends the process with code 1.
 */
import { resolve } from 'node:path';
import { startLocalService } from './server';

async function main() {
  const service = await startLocalService({
    port: Number(process.env.PORT ?? 8080),
    host: process.env.HOST,
    staticFolder: process.env.STATIC_FOLDER && resolve(process.env.STATIC_FOLDER),
    workbenchFolder: process.env.WORKBENCH_FOLDER && resolve(process.env.WORKBENCH_FOLDER),
  });
  console.log(service.url);
  if (service.marketplaceUrl) console.log(`The marketplace's edition: ${service.marketplaceUrl}`);
  if (service.workbenchUrl) console.log(`The workbench (seller, courier, market shopper): ${service.workbenchUrl}`);
  console.log(`The other side (driver, support, failures): ${service.url}/control`);
  // Exits only after `close` has finished. `once` removes the handler, so repeating the same
  // signal no longer waits for it.
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => void service.close().then(() => process.exit(0)));
  }
}

main().catch((error: unknown) => {
  const { code, port } = error as { code?: string; port?: number };
  // A taken port is the one failure with advice on what to do; others print their message alone.
  if (code === 'EADDRINUSE') console.error(`Port ${port} is taken. Name another one, as in: PORT=9000 npm start`);
  else console.error(error instanceof Error ? error.message : error);
  process.exit(1);
});

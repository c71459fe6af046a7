import { existsSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { run, setUp } from './setUp.mjs';
import { takeTurn } from './turns.mjs';

/** Is there while Selvio runs, and after a kill until the next start. */
const addressesFile = resolve(import.meta.dirname, '../.local/addresses.json');

// Where Selvio runs, its window comes back, and nothing is installed or built under it.
const isFirst = await takeTurn('start', {
  waitingText: 'Waiting for the Selvio that another command is starting…',
  isDone: () => existsSync(addressesFile),
});
if (isFirst) {
  rmSync(addressesFile, { force: true });
  await setUp();
  await run('node', 'scripts/fetchElectron.ts');
  console.log('Building Selvio…');
  await run('node', 'scripts/build.ts');
}
await run('node', 'dist/local/startLocally.js');

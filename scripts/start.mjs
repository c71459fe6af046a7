import { run, setUp } from './setUp.mjs';

await setUp();
await run('node', 'scripts/build.ts');
await run('node', 'dist/local/startLocally.js');

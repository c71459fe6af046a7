import { run, setUp } from './setUp.mjs';

await setUp();
await run('node', 'scripts/checkAll.ts');

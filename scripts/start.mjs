import { runProjectNode, setUp } from './setUp.mjs';

await setUp();
await runProjectNode('scripts/build.ts');
await runProjectNode('dist/local/startLocally.js');

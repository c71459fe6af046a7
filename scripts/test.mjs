import { runProjectNode, setUp } from './setUp.mjs';

await setUp();
await runProjectNode('scripts/checkAll.ts');

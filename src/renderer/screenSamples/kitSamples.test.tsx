import { testSamples } from './testSamples.tsx';

await testSamples((file) => file.includes('/screens/kit/'));

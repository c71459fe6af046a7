import { testSamples } from './testSamples.tsx';

await testSamples((file) => !/\/screens\/(kit|product)\//.test(file));

import { expect, test } from 'vitest';
import { createScriptedScreenPort } from './scriptedScreenPort.ts';

type Port = { read: () => string; save: () => void; print?: () => void };

test('answers from the script and names the operation that it lacks', async () => {
  const port = createScriptedScreenPort<Port>(
    { read: () => '商品' },
    { absentOperations: ['print'] },
  );
  expect((await port).read()).toBe('商品');
  expect(port.print).toBeUndefined();
  expect(() => port.save()).toThrow(/E-SCREEN-203.*「save」/);
});

import { expect, test, vi } from 'vitest';
import { ChangeListeners } from './changeListeners.ts';

test('a listener that fails keeps no other from hearing, and each registration ends alone', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const listeners = new ChangeListeners('[sample] a listener failed');
  const listener = vi.fn();
  listeners.add(() => {
    throw new Error('A fault of ours.');
  });
  const removeFirst = listeners.add(listener);
  listeners.add(listener);
  listeners.tellAll();
  removeFirst();
  listeners.tellAll();
  expect(listener).toHaveBeenCalledTimes(3);
  expect(log.mock.calls[0]?.[0]).toBe('[sample] a listener failed');
  log.mockRestore();
});

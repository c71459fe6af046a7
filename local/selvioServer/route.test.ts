import { expect, test } from 'vitest';
import { z } from 'zod';
import { openRoute, type ReceivedRequest } from './route.ts';
import { refused } from './routeAnswer.ts';

const REQUEST = { slots: {}, query: {}, body: {} } as ReceivedRequest; // all that these handlers read

test.each<[string, () => { readonly count: number }]>([
  ['an answer', () => ({ count: 1, cuont: 2 })],
  [
    'a refusal',
    () => {
      throw refused('COUNT_CHANGED', 'E-COUNT-001', { cuont: 2 });
    },
  ],
])('%s with a field that its route does not declare never gets out', (_, handle) => {
  const { answer } = openRoute('GET api/counts/', { answer: { count: z.int() } }, handle);
  expect(() => answer(REQUEST)).toThrow('cuont');
});

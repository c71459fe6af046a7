import { expect, test } from 'vitest';
import { findBrokenShops } from './simulation.ts';

// `npm run simulate -- server --seed 7` tells one in full.
test('whatever sellers and buyers do, each piece is on sale where it is wanted, once, and at its price', async () => {
  for await (const broken of findBrokenShops({ from: 1, count: 100, spellCount: 1 })) {
    expect(broken).toBeNull();
  }
});

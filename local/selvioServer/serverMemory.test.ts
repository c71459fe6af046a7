import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { derivedOnce } from './derivedOnce.ts';
import type { Product } from './products/product.ts';
import { versionOf } from './recordVersion.ts';
import { sellerOf, serverStateRecord } from './sellerState.ts';
import { ServerMemory } from './serverMemory.ts';
import { putProduct } from './startContent/putProduct.ts';

test('a change that was half written when the server ended is none', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'selvio-server-'));
  const start = () => new ServerMemory(() => serverStateRecord.parse({}), folder);
  const firstRun = start();
  firstRun.change((state) => putProduct(state, { name: 'Mug' }));
  const withMug = firstRun.state;
  firstRun.change((state) => putProduct(state, { name: 'Coat' }));

  const file = join(folder, 'state.jsonl');
  await writeFile(file, (await readFile(file, 'utf8')).slice(0, -9));
  expect(start().state).toEqual(withMug);
  expect(start().state).toEqual(withMug);
});

test('what a change leaves alone keeps its version and what follows from it', () => {
  const memory = new ServerMemory(() => serverStateRecord.parse({}), null);
  memory.change((state) => {
    for (const name of ['Mug', 'Coat']) putProduct(state, { name });
  });
  const derive = vi.fn(({ name }: Product, suffix: string) => name + suffix);
  const labelOf = derivedOnce(derive);
  const seen = () => {
    const { products } = sellerOf(memory.state);
    return { labels: products.map((one) => labelOf(one, '!')), versions: products.map(versionOf) };
  };
  const before = seen();
  memory.change((state) => {
    const { products } = sellerOf(state);
    const versionBefore = versionOf(products);
    const mug = products.find(({ name }) => name === 'Mug');
    if (mug) mug.name = 'Cup';
    expect(versionOf(products)).not.toBe(versionBefore);
  });
  const after = seen();
  expect(after.labels).toEqual(['Cup!', 'Coat!']);
  expect(after.versions).toEqual([expect.any(String), before.versions[1]]);
  expect(after.versions[0]).not.toBe(before.versions[0]);
  expect(derive).toHaveBeenCalledTimes(3);
});

import { expect, test } from 'vitest';
import {
  RereadingShippingClassMasterSource,
  readRakumaListingMaster,
} from './marketplaceMasters.ts';

test('the master is read again until it is there, and then kept', async () => {
  const answers = [
    () => Promise.reject(new Error('offline')),
    async () => ({ classes: [] }),
    async () => ({ classes: [{ id: 7, shippingFee: 1700 }] }),
  ];
  const failures: unknown[] = [];
  const source = new RereadingShippingClassMasterSource({
    fetchMaster: async () => answers.shift()?.(),
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(failure) },
  });
  expect(await source.readShippingClassMaster()).toBeNull();
  expect(await source.readShippingClassMaster()).toBeNull();
  expect(failures).toMatchObject(Array(2).fill({ errorNumber: 'E-ASSEMBLY-002' }));
  await source.readShippingClassMaster();
  const master = await source.readShippingClassMaster();
  expect(master?.shippingFeeOf('7')).toBe(1700);
  expect(source.shippingClassMasterAlreadyRead()).toBe(master);
});

const SIZE_GROUPS = [{ size_types: [{ sizes: [{ id: 3, name: 'M' }] }] }];

test('what Rakuma knows of categories and sizes is looked up by id', async () => {
  const masters: Record<string, unknown> = {
    rakuma_categories: [
      { id: 1, parentId: null },
      { id: 12, parentId: 1 },
      { id: 12, parentId: 2 },
    ],
    rakuma_sizes: SIZE_GROUPS,
  };
  const master = await readRakumaListingMaster({
    fetchMaster: async (name) => masters[name],
    jobFailures: { reportUnexpectedJobFailure: (failure) => expect.unreachable(String(failure)) },
  });
  expect(['12', '1', '5'].map((id) => master?.parentCategoryIdOf(id))).toEqual(['1', null, null]);
  expect(['3', '4'].map((id) => master?.sizeNameOf(id))).toEqual(['M', null]);
});

test.for([
  { rakuma_categories: [], rakuma_sizes: SIZE_GROUPS, failure: 'rakuma_categories が空' },
  { rakuma_categories: [{ id: 1 }], rakuma_sizes: {}, failure: 'rakuma_sizes が空' },
  { rakuma_categories: [{ id: 1 }], rakuma_sizes: [{}], failure: 'size_types が並びでない' },
])('without its lists Rakuma has no master: $failure', async ({ failure, ...masters }) => {
  const failures: unknown[] = [];
  const master = await readRakumaListingMaster({
    fetchMaster: async (name) => masters[name as keyof typeof masters],
    jobFailures: { reportUnexpectedJobFailure: (one) => failures.push(one) },
  });
  expect(master).toBeNull();
  expect(failures).toMatchObject([{ errorNumber: 'E-ASSEMBLY-001' }]);
  expect(String(failures[0])).toContain(failure);
});

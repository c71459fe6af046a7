import { expect, test } from 'vitest';
import { RereadingShippingClassMasterSource } from './marketplaceMasters.ts';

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

import { expect, test } from 'vitest';
import { adapterInOperationUnits, adapterTellingAnswers } from './adapterOperationUnits.ts';
import type { SellingListPageReadingPort } from './importPorts.ts';
import type { PlatformAdapter } from './platformAdapterPorts.ts';

/** Has a private field, as the marketplaces' ports do: operations need the port itself as their `this`. */
class SellingList implements SellingListPageReadingPort {
  readonly #units: string[];
  readonly pageLimit = 5;

  constructor(units: string[]) {
    this.#units = units;
  }

  async readSellingListPage(position: string | null): Promise<never> {
    this.#units.push(`reads ${position}`);
    throw new Error('no answer');
  }
}

test('an operation runs in a unit of its marketplace, which closes after a failure too', async () => {
  const units: string[] = [];
  const adapter: Partial<PlatformAdapter> = {
    platformCode: 'MERCARI',
    sellingListPageReading: new SellingList(units),
    reconcileReading: null,
  };
  const { reconcileReading, sellingListPageReading } = adapterInOperationUnits(
    adapter as PlatformAdapter,
    {
      openOperationUnit: ({ platformCode, unitKind }) => units.push(`${platformCode} ${unitKind}`),
      closeOperationUnit: ({ platformCode }) => units.push(`${platformCode} closed`),
    },
  );
  expect(reconcileReading).toBeNull();
  expect(sellingListPageReading.pageLimit).toBe(5);
  expect(units).toEqual([]);
  await expect(sellingListPageReading.readSellingListPage('2')).rejects.toThrow('no answer');
  expect(units).toEqual(['MERCARI LIST_PAGE', 'reads 2', 'MERCARI closed']);
});

test('an operation that succeeds tells that its marketplace answers', async () => {
  const told: string[] = [];
  const outcomes = [
    { isSucceeded: true },
    { isRead: true },
    { isSent: true },
    { kind: 'LISTING_CREATED' },
    { isSucceeded: false },
    { kind: 'CREATION_REQUEST_NOT_SUCCEEDED' },
  ];
  const adapter = {
    platformCode: 'MERCARI',
    saleConfirmationLookup: { lookUpSale: async () => outcomes.shift() },
  } as unknown as PlatformAdapter; // only looks sales up
  const { saleConfirmationLookup } = adapterTellingAnswers(adapter, (code) => told.push(code));
  while (outcomes.length > 0) await saleConfirmationLookup?.lookUpSale({} as never);
  expect(told).toEqual(Array(4).fill('MERCARI'));
});

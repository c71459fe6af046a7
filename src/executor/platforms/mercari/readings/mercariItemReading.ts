import { ImportedListingState } from '#executor/jobs/adapterPorts/importPorts.ts';
import { type SaleReading, SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type { VariationReading } from '#executor/jobs/shared/pageSyncRecords.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  fieldOf,
  idTextOf,
  integerOf,
} from '#executor/platforms/mercari/requests/mercariResponseBody.ts';

export enum MercariItemStatus {
  ON_SALE = 'on_sale',
  STOP = 'stop',
  SOLD_OUT = 'sold_out',
  TRADING = 'trading',
  CANCEL = 'cancel',
}

export type MercariItemReading = {
  /** One of `MercariItemStatus`, or a text that Selvio doesn't know. */
  readonly itemStatus: string;
  readonly price: number | null;
  readonly transactionId: string | null;
};

type MercariPageObservationKind =
  | PageObservationKind.OPEN
  | PageObservationKind.STOPPED
  | PageObservationKind.SOLD
  | PageObservationKind.ABSENT;

const PAGE_OBSERVATION_BY_STATUS: ReadonlyMap<string, MercariPageObservationKind> = new Map([
  [MercariItemStatus.ON_SALE, PageObservationKind.OPEN],
  [MercariItemStatus.STOP, PageObservationKind.STOPPED],
  [MercariItemStatus.TRADING, PageObservationKind.SOLD],
  [MercariItemStatus.SOLD_OUT, PageObservationKind.SOLD],
  [MercariItemStatus.CANCEL, PageObservationKind.ABSENT],
]);

const IMPORTED_STATE_BY_STATUS: ReadonlyMap<
  string,
  Exclude<ImportedListingState, ImportedListingState.ENDED>
> = new Map([
  [MercariItemStatus.ON_SALE, ImportedListingState.OPEN],
  [MercariItemStatus.STOP, ImportedListingState.STOPPED],
  [MercariItemStatus.TRADING, ImportedListingState.TRADING],
  [MercariItemStatus.SOLD_OUT, ImportedListingState.SOLD],
] as const);

/** From the answer to the item detail request. */
export function readMercariItem(body: unknown): MercariItemReading | null {
  const itemStatus = nonEmptyTextOf(fieldOf(body, ['data', 'status']));
  if (itemStatus === null) return null;
  return {
    itemStatus,
    price: integerOf(fieldOf(body, ['data', 'price'])),
    transactionId: idTextOf(fieldOf(body, ['data', 'transaction_evidence', 'id'])),
  };
}

export function saleReadingOfMercariItem({
  itemStatus,
  transactionId,
}: MercariItemReading): SaleReading {
  const observationKind = PAGE_OBSERVATION_BY_STATUS.get(itemStatus);
  if (!observationKind) return { kind: SaleReadingKind.UNDETERMINED };
  return observationKind === PageObservationKind.SOLD
    ? { kind: SaleReadingKind.SOLD, externalSaleId: transactionId, isTradeCancelled: false }
    : {
        kind: SaleReadingKind.NOT_SOLD,
        isListingOpen: observationKind === PageObservationKind.OPEN,
      };
}

export function pageObservationOfMercariItem({
  itemStatus,
}: MercariItemReading): MercariPageObservationKind | null {
  return PAGE_OBSERVATION_BY_STATUS.get(itemStatus) ?? null;
}

export function importedListingStateOfMercariItem({
  itemStatus,
}: MercariItemReading): Exclude<ImportedListingState, ImportedListingState.ENDED> | null {
  return IMPORTED_STATE_BY_STATUS.get(itemStatus) ?? null;
}

/** An item has one price and no quantity. */
export function variationReadingsOfMercariItem(
  { price }: MercariItemReading,
  variationIds: readonly string[],
): readonly VariationReading[] {
  return variationIds.map((variationId) => ({ variationId, quantity: null, price }));
}

export function isCancelledMercariItem({ itemStatus }: MercariItemReading): boolean {
  return itemStatus === MercariItemStatus.CANCEL;
}

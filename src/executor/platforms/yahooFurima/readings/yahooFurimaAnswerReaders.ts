import { type SaleReading, SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import type { SessionAccount } from '#executor/jobs/shared/loginStatePolicy.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type { BundleHold } from '#executor/jobs/shared/pageSyncReport.ts';
import type { PlatformResponse } from '#executor/platformSessions/requests/platformRequest.ts';
import { answerTimeOf } from '#executor/platforms/answerValues/answerTexts.ts';
import {
  allOrNothingOf,
  isJsonObject,
  type JsonObject,
  jsonObjectOf,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';

type ItemDetail = { readonly status: unknown; readonly price: unknown };

type ObservedItemState =
  PageObservationKind.OPEN | PageObservationKind.STOPPED | PageObservationKind.SOLD;

export type CheckedPageState =
  | { readonly observationKind: ObservedItemState }
  | {
      readonly observationKind: PageObservationKind.HELD_FOR_BUNDLE;
      readonly bundleHold: BundleHold;
    };

export function finiteNumberOf(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}

export function timestampOf(value: unknown): Date | null {
  return typeof value === 'string' ? answerTimeOf(value) : null;
}

/** An empty object stands for a missing one, so that paths can be followed. */
export function childObjectOf(parent: JsonObject, memberName: string): JsonObject {
  const child = parent[memberName];
  return isJsonObject(child) ? child : {};
}

export function readCsrfToken({ headers }: Pick<PlatformResponse, 'headers'>): string | null {
  return nonEmptyTextOf(headers['x-csrf-token']);
}

export function readSentImageUrl(bodyText: string): string | null {
  const images = jsonObjectOf(bodyText)?.images;
  if (!Array.isArray(images) || images.length !== 1) return null;
  const image: unknown = images[0];
  return isJsonObject(image) ? nonEmptyTextOf(image.url) : null;
}

export function readCreatedItemId(bodyText: string): string | null {
  const body = jsonObjectOf(bodyText);
  if (!body) return null;
  for (const holder of [body, childObjectOf(body, 'item'), childObjectOf(body, 'result')]) {
    const itemId = finiteNumberOf(holder.id)?.toString() ?? nonEmptyTextOf(holder.id);
    if (itemId !== null) return itemId;
  }
  return null;
}

export function readSessionAccount(bodyText: string): SessionAccount | null {
  const user = jsonObjectOf(bodyText);
  const externalAccountId = nonEmptyTextOf(user?.id);
  const displayName = user?.nickname;
  return externalAccountId !== null && typeof displayName === 'string'
    ? { externalAccountId, displayName }
    : null;
}

export function readItemDetail(bodyText: string): ItemDetail | null {
  const body = jsonObjectOf(bodyText);
  return body && { status: body.status, price: body.price };
}

export function priceOfItemDetail({ price }: Pick<ItemDetail, 'price'>): number | null {
  return finiteNumberOf(price);
}

export function saleReadingOfItemStatus(status: unknown): SaleReading | null {
  if (typeof status !== 'string') return null;
  switch (pageObservationOfItemStatus(status)) {
    case PageObservationKind.OPEN:
      return { kind: SaleReadingKind.NOT_SOLD, isListingOpen: true };
    case PageObservationKind.STOPPED:
      return { kind: SaleReadingKind.NOT_SOLD, isListingOpen: false };
    case PageObservationKind.SOLD:
      return { kind: SaleReadingKind.SOLD, externalSaleId: null, isTradeCancelled: false };
    case null:
      return { kind: SaleReadingKind.UNDETERMINED };
  }
}

export function pageObservationOfItemStatus(status: unknown): ObservedItemState | null {
  switch (status) {
    case 'OPEN':
      return PageObservationKind.OPEN;
    case 'CLOSE':
      return PageObservationKind.STOPPED;
    case 'SOLD':
    case 'SOLD_OUT':
      return PageObservationKind.SOLD;
    default:
      return null;
  }
}

export function checkedPageStateOf(bodyText: string): CheckedPageState | null {
  const body = jsonObjectOf(bodyText);
  if (!body) return null;
  if (body.status === 'HOLD') {
    const source = childObjectOf(childObjectOf(body, 'bulk'), 'source');
    const bundleListingExternalItemId = nonEmptyTextOf(source.purchaseItemId);
    const isBundleListingSold = source.isBulkPurchaseItemSold;
    if (bundleListingExternalItemId === null || typeof isBundleListingSold !== 'boolean') {
      return null;
    }
    return {
      observationKind: PageObservationKind.HELD_FOR_BUNDLE,
      bundleHold: { bundleListingExternalItemId, isBundleListingSold },
    };
  }
  const observationKind = pageObservationOfItemStatus(body.status);
  return observationKind && { observationKind };
}

/** The seller's items that a bundle listing was made from; null for any other listing. */
export function bundleSourceExternalItemIdsOf(bodyText: string): readonly string[] | null {
  const body = jsonObjectOf(bodyText);
  const sourceItems = body && childObjectOf(childObjectOf(body, 'bulk'), 'purchase').sourceItems;
  if (!Array.isArray(sourceItems) || sourceItems.length === 0) return null;
  const itemIds = readEach(sourceItems, (item) => nonEmptyTextOf(item.itemId));
  return itemIds && new Set(itemIds).size === itemIds.length ? itemIds : null;
}

export function readEach<Value>(
  elements: readonly unknown[],
  read: (element: JsonObject) => Value | null,
): readonly Value[] | null {
  return allOrNothingOf(elements, (element) => (isJsonObject(element) ? read(element) : null));
}

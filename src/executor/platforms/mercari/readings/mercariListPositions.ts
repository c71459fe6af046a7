import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { MercariAdapterErrorNumber } from '#executor/platforms/mercari/errors/mercariAdapterErrorNumber.ts';
import {
  fieldOf,
  idTextOf,
  integerOf,
} from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

/** Each of the seller's lists has pages of this length. */
export const MERCARI_SOLD_LISTINGS_PER_PAGE = 150;

export type MercariListPosition = {
  readonly sellerId: string;
  /** The pager id of the last item of the page before. Null for a first page. */
  readonly maxPagerId: string | null;
};

export function encodeMercariSalesListPosition(sellerId: string, maxPagerId: string): string {
  return `${sellerId}:${maxPagerId}`;
}

export function mercariListPositionOf(
  pagePosition: string,
): { readonly sellerId: string; readonly maxPagerId: string } | null {
  const [, sellerId, maxPagerId] = /^(\d+):(\d+)$/.exec(pagePosition) ?? [];
  return sellerId !== undefined && maxPagerId !== undefined ? { sellerId, maxPagerId } : null;
}

export function decodeMercariSalesListPosition(nextPagePosition: string): MercariListPosition {
  const position = mercariListPositionOf(nextPagePosition);
  if (position) return position;
  throw new CallerMistakeError(MercariAdapterErrorNumber.SALES_LIST_PAGE_POSITION_MALFORMED, {
    nextPagePosition,
  });
}

export function mercariSalesListQuery(
  listKind: SalesListKind,
  position: MercariListPosition,
): string {
  return listQueryOf(listKind === SalesListKind.ACTIVE ? 'trading' : 'sold_out', position);
}

export function mercariSellingListQuery(position: MercariListPosition): string {
  return listQueryOf('on_sale,stop', position);
}

export function dateOfUnixSeconds(value: unknown): Date | null {
  const seconds = integerOf(value);
  return seconds === null ? null : new Date(seconds * 1000);
}

/** The pager id to go on after. Null after the last page, undefined when the page can't tell. */
export function nextMaxPagerIdOf(
  body: unknown,
  items: readonly unknown[],
): string | null | undefined {
  if (fieldOf(body, ['meta', 'has_next']) !== true) return null;
  return idTextOf(fieldOf(items.at(-1), ['pager_id'])) ?? undefined;
}

/** Takes the list as it was received. Undefined when the page can't tell where it goes on. */
export function nextPagePositionOf(
  body: unknown,
  items: readonly unknown[],
  sellerId: string,
): string | null | undefined {
  const maxPagerId = nextMaxPagerIdOf(body, items);
  return maxPagerId && encodeMercariSalesListPosition(sellerId, maxPagerId);
}

function listQueryOf(statusText: string, { maxPagerId, sellerId }: MercariListPosition): string {
  return [
    'sort_type=updated&order_by=desc',
    `seller_id=${encodeURIComponent(sellerId)}`,
    `limit=${MERCARI_SOLD_LISTINGS_PER_PAGE}`,
    'with_item_metrics=false&with_auction=false&with_total_item_count=false',
    `status=${statusText}`,
    ...(maxPagerId === null ? [] : [`max_pager_id=${encodeURIComponent(maxPagerId)}`]),
  ].join('&');
}

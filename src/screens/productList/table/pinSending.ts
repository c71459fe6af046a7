import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';

type PinnedProduct = Pick<ProductRow, 'productId' | 'isPinned'>;

/** By product id: pins on their way, and saved ones that the list doesn't show yet. */
export type PinSending = ReadonlyMap<number, PinSendingEntry>;

type PinSendingEntry = {
  readonly nextIsPinned: boolean;
  /** How often the list was read when the answer came; null before. */
  readonly listReadingNumberAtAnswer: number | null;
};

export type ShownPin = { readonly isPinned: boolean; readonly isSending: boolean };

export const EMPTY_PIN_SENDING: PinSending = new Map();

export function isPinToggleShown(tab: ProductListTab): boolean {
  return tab !== ProductListTab.TRASH;
}

export function pinToggleNameOf(productName: string, isPinned: boolean): string {
  return isPinned ? `${productName}のピン留めを外す` : `${productName}をピン留めする`;
}

/** `entry` is that of the product, if it has one. */
export function shownPinOf(
  { isPinned }: Pick<ProductRow, 'isPinned'>,
  entry: PinSendingEntry | undefined,
): ShownPin {
  return { isPinned: entry?.nextIsPinned ?? isPinned, isSending: entry !== undefined };
}

/** Null while the product's last one is still on its way. */
export function startPinSending(
  sending: PinSending,
  { productId, isPinned }: PinnedProduct,
): { readonly nextIsPinned: boolean; readonly sending: PinSending } | null {
  if (sending.has(productId)) return null;
  const entry = { nextIsPinned: !isPinned, listReadingNumberAtAnswer: null };
  return { nextIsPinned: !isPinned, sending: new Map(sending).set(productId, entry) };
}

/** A pin that was refused shows again what the list says. */
export function finishPinSending(
  sending: PinSending,
  productId: number,
  answer: { readonly isDone: boolean; readonly listReadingNumberAtAnswer: number },
): PinSending {
  const entry = sending.get(productId);
  const others = [...sending].filter(([id]) => id !== productId);
  if (!entry || !answer.isDone) return new Map(others);
  const { listReadingNumberAtAnswer } = answer;
  return new Map([...others, [productId, { ...entry, listReadingNumberAtAnswer }]]);
}

/** Drops what the reading just made shows. */
export function pinSendingAfterListReading(
  sending: PinSending,
  listReadingNumber: number,
): PinSending {
  return new Map(
    [...sending].filter(
      ([, { listReadingNumberAtAnswer: number }]) => number === null || number >= listReadingNumber,
    ),
  );
}

import { createContext, useContext } from 'react';
import {
  type CommittedPrice,
  type PriceEdit,
  priceEditOfCommittedPrice,
} from '#screens/catalogue/fields/committedPrice.ts';
import type { PriceSavingAnswer } from './priceSavingAnswer.ts';

export type PriceChangeToConfirm = {
  readonly committedPrice: CommittedPrice;
  readonly productId: number;
  /** False for a field that is gone: the window would come out of nowhere. */
  readonly isWindowOpenable: boolean;
  readonly sendPriceEdit: (edit: PriceEdit) => Promise<PriceSavingAnswer>;
};

/**
 * Asks for the marketplaces' own prices where they follow the changed one, and sends all together. One
 * change at a time: the prices of a product share a lane.
 */
export type PriceChangeConfirming = (change: PriceChangeToConfirm) => Promise<PriceSavingAnswer>;

const HandedDownConfirming = createContext<PriceChangeConfirming>(
  ({ committedPrice, sendPriceEdit }) => sendPriceEdit(priceEditOfCommittedPrice(committedPrice)),
);

/** Stands around the page of a product, with the window that asks. */
export const PriceChangeConfirmingContext = HandedDownConfirming.Provider;

/** Without a window around it, a price is sent at once. */
export function usePriceChangeConfirming(): PriceChangeConfirming {
  return useContext(HandedDownConfirming);
}

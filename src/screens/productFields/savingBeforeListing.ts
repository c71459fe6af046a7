import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import type { ProductsPlan } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { noticeOfInputHoldingListing } from '#screens/catalogue/saving/productInputSaving.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { ListingEnd, SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { leaveFocusedField } from '#screens/kit/basics/pressRules.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import type { ConfirmedSendingOutcome } from '#screens/server/product/requestedConfirmationSending.ts';
import { productRecordIdOf } from './productSavingPlaces.ts';

/**
 * For a press that lists the product with all that was typed before. A typed price may first ask what becomes
 * of the prices that follow it.
 */
export async function listProduct<Answer>(
  /** Null where nothing is listed, or nothing was typed. */
  account: SavingAccount | null,
  send: () => Promise<Answer>,
): Promise<ListingEnd<Answer>> {
  if (!account) return { isSent: true, answer: await send() };
  leaveFocusedField();
  return account.listing(send);
}

/**
 * `listProduct` for whoever has only the product's id, on any screen. Its photos may still go up after the
 * seller has left it, and a price that was refused waits there.
 */
export function useProductListing(): <Answer>(
  /** Null where nothing is listed. */
  productId: number | null,
  send: () => Promise<Answer>,
) => Promise<ListingEnd<Answer>> {
  const accounts = useSavingAccounts();
  return (productId, send) =>
    listProduct(productId === null ? null : accounts.accountOf(productRecordIdOf(productId)), send);
}

/** For a field whose new value also lists the product somewhere. */
export async function saveWithListing<DoneBody>(
  place: SavingPlace,
  send: () => Promise<ConfirmedSendingOutcome<DoneBody>>,
): Promise<ConfirmedSendingOutcome<DoneBody>> {
  const listing = await place.account.listing(send, place);
  return listing.isSent ? listing.answer : { end: SaveEnd.REFUSED, notice: listing.notice };
}

/** Gives why nothing may be listed now, or null. */
export function saveInputBeforeListing(account: SavingAccount): Promise<CustomerNotice | null> {
  leaveFocusedField();
  return noticeOfInputHoldingListing(account);
}

/**
 * Saves what was typed into the products before many of them are listed. Gives why one of them holds the
 * operation back, or null. A withdrawal is also told to the products, so that a listing that still waits for
 * photos is given up.
 */
export function useInputSavingBeforeBulkListing(): (
  operationKind: BulkOperationKind | null,
  plan: Pick<ProductsPlan, 'items'>,
) => Promise<CustomerNotice | null> {
  const accounts = useSavingAccounts();
  return async (operationKind, { items }) => {
    for (const { declinedReason, productId, targetName } of items) {
      const account = accounts.accountOf(productRecordIdOf(productId));
      if (WITHDRAWING_KINDS.includes(operationKind)) account?.tellWithdrawal();
      if (!account || declinedReason !== null || !LISTING_KINDS.includes(operationKind)) continue;
      const notice = await saveInputBeforeListing(account);
      if (notice) return { ...notice, text: `「${targetName}」: ${notice.text}` };
    }
    return null;
  };
}

const WITHDRAWING_KINDS: readonly (BulkOperationKind | null)[] = [
  BulkOperationKind.WITHDRAW,
  BulkOperationKind.TRASH,
];

const LISTING_KINDS: readonly (BulkOperationKind | null)[] = [
  BulkOperationKind.START_LISTING,
  BulkOperationKind.RELIST,
];

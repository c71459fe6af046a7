import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import type { ProductsPlan } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { noticeOfInputHoldingListing } from '#screens/catalogue/saving/productInputSaving.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { leaveFocusedField } from '#screens/kit/basics/pressRules.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import { productRecordIdOf } from './productSavingPlaces.ts';

/** Gives why nothing may be listed now, or null. A price may first ask what it does to others. */
export function saveInputBeforeListing(account: SavingAccount): Promise<CustomerNotice | null> {
  leaveFocusedField();
  return noticeOfInputHoldingListing(account);
}

/**
 * The same for what lists a product from any screen: photos still go up when the seller has left the
 * product, and a price that was refused waits there.
 */
export function useInputSavingBeforeListing(): (
  productId: number,
) => Promise<CustomerNotice | null> {
  const accounts = useSavingAccounts();
  return async (productId) => {
    const account = accounts.accountOf(productRecordIdOf(productId));
    return account && saveInputBeforeListing(account);
  };
}

/** The same for an operation on many products. The notice names the one that holds them. */
export function useInputSavingBeforeBulkListing(): (
  operationKind: BulkOperationKind | null,
  plan: Pick<ProductsPlan, 'items'>,
) => Promise<CustomerNotice | null> {
  const saveInputBeforeListing = useInputSavingBeforeListing();
  return async (operationKind, { items }) => {
    if (!LISTING_KINDS.includes(operationKind)) return null;
    for (const { declinedReason, productId, targetName } of items) {
      const notice = declinedReason === null && (await saveInputBeforeListing(productId));
      if (notice) return { ...notice, text: `「${targetName}」: ${notice.text}` };
    }
    return null;
  };
}

const LISTING_KINDS: readonly (BulkOperationKind | null)[] = [
  BulkOperationKind.START_LISTING,
  BulkOperationKind.RELIST,
];

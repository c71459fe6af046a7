import { z } from 'zod';
import { type ListingSetting, type PlatformCode, platformCode } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import { notAccepted } from '../routeAnswer.ts';
import { newId, type SellerState, type ServerState, sellerPart } from '../sellerState.ts';

const platformAccountRecord = z.object({
  platformAccountId: z.int(),
  platformCode,
  /** Null until somebody has logged in with it. */
  externalAccountId: z.string().nullable().default(null),
  displayName: z.string().nullable().default(null),
  /** Null while the account is the seller's. A released one stays, as its listings and sales do. */
  releaseCause: z
    .enum([
      'TAKEN_OVER',
      'SELLER_ACCOUNT_CLOSED',
      'RELINQUISHED',
      'DELETED_AT_PROVIDER',
      'UNVERIFIED_AT_MIGRATION',
    ])
    .nullable()
    .default(null),
});

export type PlatformAccount = z.infer<typeof platformAccountRecord>;

/** The seller's accounts on the marketplaces, released ones too. */
export const platformAccountsOf = sellerPart(
  'platformAccounts',
  z.object({ accounts: z.array(platformAccountRecord).default([]) }),
);

/** The one that a marketplace is used with. A selected marketplace has one, perhaps not logged in yet. */
export function accountInUseOf(seller: SellerState, code: PlatformCode): PlatformAccount | null {
  const { accounts } = platformAccountsOf(seller);
  return accounts.find((one) => one.platformCode === code && one.releaseCause === null) ?? null;
}

export function platformAccountOf(seller: SellerState, id: number): PlatformAccount {
  const { accounts } = platformAccountsOf(seller);
  const account = accounts.find(({ platformAccountId }) => platformAccountId === id);
  if (!account) throw notAccepted(404, 'E-PLATFORMACCOUNT-101');
  return account;
}

/** Nobody lists, changes or ends anything on an account that the seller has given up. */
export function isReleased(
  seller: SellerState,
  { platformAccountId }: Pick<PlatformAccount, 'platformAccountId'>,
): boolean {
  return platformAccountOf(seller, platformAccountId).releaseCause !== null;
}

/** What of a product can still be listed, changed and ended. Its other settings tell of the past. */
export function settingsInUseOf(
  seller: SellerState,
  { listingSettings }: Pick<Product, 'listingSettings'>,
): readonly ListingSetting[] {
  return listingSettings.filter((setting) => !isReleased(seller, setting));
}

export function addPlatformAccount(
  { seller, state }: { readonly seller: SellerState; readonly state: ServerState },
  account: Omit<z.input<typeof platformAccountRecord>, 'platformAccountId'>,
): PlatformAccount {
  const added = platformAccountRecord.parse({ ...account, platformAccountId: newId(state) });
  platformAccountsOf(seller).accounts.push(added);
  return added;
}

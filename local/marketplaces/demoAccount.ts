export type MarketplaceOwner = {
  readonly mailAddress: string;
  readonly password: string;
  readonly accountId: string;
  readonly displayName: string;
};

/** The account that every marketplace knows. */
export const DEMO_ACCOUNT = {
  mailAddress: 'seller@selvio.example',
  password: 'selvio-local',
  accountId: '100200300',
  displayName: 'セルビオの店',
} as const satisfies MarketplaceOwner;

/** Of the seller who has just come to Selvio. */
export const NEW_SELLER_ACCOUNT = {
  mailAddress: 'new@selvio.example',
  password: 'selvio-local',
  accountId: '100200400',
  displayName: 'はじめての店',
} as const satisfies MarketplaceOwner;

export const MARKETPLACE_OWNERS: readonly MarketplaceOwner[] = [DEMO_ACCOUNT, NEW_SELLER_ACCOUNT];

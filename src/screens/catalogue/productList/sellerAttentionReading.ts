import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { AttentionKind } from '../attentions/attentionKinds.ts';
import type {
  ReportedPlatformLogin,
  ReportedPlatformLogins,
} from '../platformLogins/reportedPlatformLogins.ts';
import type { AccountPlatform } from '../product/attentionLines.ts';
import { ListingState } from '../product/listingStateEnums.ts';
import type { Attention } from '../product/productDetail.ts';
import type { PlatformStateInRow } from './productListPage.ts';
import { EVERY_PRODUCT_QUERY } from './productListQuery.ts';

// What waits for the seller comes with any page of the product list, so the smallest is read.
export const SELLER_ATTENTION_READING_QUERY = EVERY_PRODUCT_QUERY;
export const SELLER_ATTENTION_READING_PAGING = { offset: 0, limit: 1 } as const;

type AccountAttention = Pick<Attention, 'kind' | 'platformAccountId'>;

/**
 * The server takes minutes to miss a login. Until then what has sold elsewhere stays on sale there, and this PC
 * knows it already, also that another account is logged in. Accounts on which nothing of the page is on sale are
 * left to the server.
 */
export function withLogoutsSeenHere(
  {
    products,
    sellerAttentions = [],
  }: {
    readonly products: readonly {
      readonly platformListingStates: readonly Pick<
        PlatformStateInRow,
        'platformCode' | 'listingState'
      >[];
    }[];
    readonly sellerAttentions?: readonly AccountAttention[];
  },
  accountPlatforms: readonly AccountPlatform[],
  reportedLogins: ReportedPlatformLogins,
): readonly AccountAttention[] {
  const told = loginWaitingAccountIdsOf(sellerAttentions);
  const isSellerLoggedOut = (login: ReportedPlatformLogin | undefined) =>
    login?.loginStatus === LoginStatus.LOGGED_OUT || Boolean(login?.reloginRequest);
  const isMissed = ({ platformAccountId, platformCode }: AccountPlatform) =>
    !told.has(platformAccountId) &&
    isSellerLoggedOut(reportedLogins.get(platformCode)) &&
    products.some(({ platformListingStates }) =>
      platformListingStates.some(
        (one) => one.platformCode === platformCode && one.listingState === ListingState.ON_SALE,
      ),
    );
  return [
    ...sellerAttentions,
    ...accountPlatforms.filter(isMissed).map(({ platformAccountId }) => ({
      kind: AttentionKind.WAITING_FOR_LOGIN,
      platformAccountId,
    })),
  ];
}

/** Accounts on which the main PC is logged out, and has something to do. */
export function loginWaitingAccountIdsOf(
  sellerAttentions: readonly AccountAttention[] | undefined,
): ReadonlySet<number> {
  const waiting = sellerAttentions?.filter(({ kind }) => kind === AttentionKind.WAITING_FOR_LOGIN);
  return new Set(waiting?.flatMap(({ platformAccountId }) => platformAccountId ?? []));
}

import { z } from 'zod';
import { importRequestsOf } from '../imports/importRequests.ts';
import { moveListingSetting } from '../listings/addListingSetting.ts';
import { type ListingSetting, platformCode } from '../listings/listing.ts';
import { purchaseGreetingTasksOf } from '../messages/purchaseGreetingTasks.ts';
import { notify } from '../notifications/notify.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import type { SellerState, ServerState } from '../sellerState.ts';
import { type PlatformAccount, platformAccountOf, platformAccountsOf } from './platformAccounts.ts';
import { isListingWith, prepareAccount, releaseAccount } from './releaseAccount.ts';
import { sellerSettingsOf } from './sellerSettings.ts';

export const platformAccountFields = z.strictObject({
  platform_account_id: z.int(),
  platform_code: platformCode,
  account_state: z.enum(['IN_USE', 'AWAITING_LOGIN']),
  external_account_id: z.string().nullable(),
  display_name: z.string().nullable(),
});

export const platformAccountRoutes: readonly Route[] = [
  route(
    'GET api/platform-accounts/',
    { answer: { platform_accounts: z.array(platformAccountFields) } },
    ({ seller }) => ({ platform_accounts: accountsOfSeller(seller) }),
  ),

  route(
    'POST api/platform-accounts/add/',
    {
      body: {
        platform_code: platformCode,
        external_account_id: z.string().min(1),
        display_name: z.string(),
        reported_external_account_id: z.string(),
        answered_question: z.enum(['ADDITION', 'TAKEOVER']),
      },
      answer: { platform_account_id: z.int() },
    },
    ({ body, now, seller, state }) => {
      const { display_name: displayName, external_account_id: externalAccountId } = body;
      const code = body.platform_code;
      if (!sellerSettingsOf(seller).selectedPlatforms.includes(code)) {
        throw refused('PLATFORM_NOT_SELECTED', 'E-SELECTION-001');
      }
      if (body.reported_external_account_id !== externalAccountId) {
        throw refused('OTHER_ACCOUNT_REPORTED', 'E-PLATFORMACCOUNT-103');
      }
      const account = prepareAccount({ seller, state }, code);
      if (account.externalAccountId === externalAccountId) {
        return { platform_account_id: account.platformAccountId };
      }
      if (account.externalAccountId !== null) {
        throw refused('OTHER_ACCOUNT_IN_USE', 'E-PLATFORMACCOUNT-104');
      }
      const other = otherSellerWith(state, seller, { platformCode: code, externalAccountId });
      if (other && body.answered_question === 'ADDITION') {
        throw refused('EXTERNAL_ACCOUNT_IN_USE_BY_ANOTHER_SELLER', 'E-PLATFORMACCOUNT-341');
      }
      if (!other && body.answered_question === 'TAKEOVER') {
        const reason = 'EXTERNAL_ACCOUNT_NO_LONGER_IN_USE_BY_ANOTHER_SELLER';
        throw refused(reason, 'E-PLATFORMACCOUNT-342');
      }
      if (other) {
        releaseAccount({ now, seller: other.seller, state }, other.account, 'TAKEN_OVER');
        notify(
          { now, seller: other.seller, state },
          {
            kind: 'ACCOUNT_TAKEN_OVER',
            title: 'アカウントが別の Selvio アカウントに引き継がれました',
            bodyTexts: [other.account.displayName ?? externalAccountId],
            platformCode: code,
            platformAccountId: other.account.platformAccountId,
          },
        );
      }
      const used = earlierAccountOf(seller, account, externalAccountId) ?? account;
      Object.assign(used, { externalAccountId, displayName, releaseCause: null });
      return { platform_account_id: used.platformAccountId };
    },
  ),

  route(
    'POST api/platform-accounts/remove/',
    {
      body: {
        platform_account_id: z.int(),
        confirmed_unsent_purchase_greeting_count: z.int().nullable(),
      },
      refusal: { unsent_purchase_greeting_count: z.int() },
    },
    ({ body, now, seller, state }) => {
      const account = platformAccountOf(seller, body.platform_account_id);
      // Asked again, because the answer got lost.
      if (account.releaseCause !== null) return {};
      const { platformAccountId } = account;
      const count = purchaseGreetingTasksOf(seller).tasks.filter(
        (one) => one.platformAccountId === platformAccountId,
      ).length;
      const details = { unsent_purchase_greeting_count: count };
      if (isListingWith(seller, platformAccountId, now)) {
        throw refused('LISTING_IN_PROGRESS', 'E-PLATFORMACCOUNT-345', details);
      }
      const confirmed = body.confirmed_unsent_purchase_greeting_count;
      if (confirmed === null) {
        throw refused('RELINQUISHMENT_NOT_CONFIRMED', 'E-PLATFORMACCOUNT-343', details);
      }
      if (confirmed !== count) {
        const reason = 'UNSENT_PURCHASE_GREETING_COUNT_CHANGED';
        throw refused(reason, 'E-PLATFORMACCOUNT-343', details);
      }
      releaseAccount({ now, seller, state }, account, 'RELINQUISHED');
      return {};
    },
  ),
];

/** Released ones are shown nowhere but at their listings. */
export function accountsOfSeller(seller: SellerState): z.infer<typeof platformAccountFields>[] {
  return platformAccountsOf(seller)
    .accounts.filter(({ releaseCause }) => releaseCause === null)
    .map((one) => ({
      platform_account_id: one.platformAccountId,
      platform_code: one.platformCode,
      account_state: one.externalAccountId === null ? 'AWAITING_LOGIN' : 'IN_USE',
      external_account_id: one.externalAccountId,
      display_name: one.displayName,
    }));
}

type ExternalAccount = Pick<PlatformAccount, 'platformCode' | 'externalAccountId'>;

function otherSellerWith(
  { sellers }: ServerState,
  seller: SellerState,
  { externalAccountId, platformCode: code }: ExternalAccount,
): { readonly seller: SellerState; readonly account: PlatformAccount } | null {
  for (const other of sellers.filter(({ userId }) => userId !== seller.userId)) {
    const account = platformAccountsOf(other).accounts.find(
      (one) =>
        one.platformCode === code &&
        one.externalAccountId === externalAccountId &&
        one.releaseCause === null,
    );
    if (account) return { seller: other, account };
  }
  return null;
}

/** Whoever comes back with an account finds its listings looked after again. */
function earlierAccountOf(
  seller: SellerState,
  prepared: PlatformAccount,
  externalAccountId: string,
): PlatformAccount | null {
  const kept = platformAccountsOf(seller);
  const earlier = kept.accounts.findLast(
    (one) =>
      one.platformCode === prepared.platformCode && one.externalAccountId === externalAccountId,
  );
  if (!earlier) return null;
  const isPrepared = (one: ListingSetting) => one.platformAccountId === prepared.platformAccountId;
  for (const product of seller.products.filter((one) => one.listingSettings.some(isPrepared))) {
    moveListingSetting(product, prepared, earlier);
  }
  for (const request of importRequestsOf(seller).requests) {
    if (request.platformAccountId === prepared.platformAccountId) {
      request.platformAccountId = earlier.platformAccountId;
    }
  }
  kept.accounts = kept.accounts.filter(
    ({ platformAccountId }) => platformAccountId !== prepared.platformAccountId,
  );
  return platformAccountOf(seller, earlier.platformAccountId);
}

import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { type PlatformCode, platformCode } from '#local/selvioServer/listings/listing.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import type { SellersMeans } from './seller.ts';

/** Gives accounts up in Selvio, and comes back with them. Their listings sell on meanwhile. */
export class SellersAccounts {
  readonly #means: SellersMeans;
  readonly #givenUp = new Set<PlatformCode>();

  constructor(means: SellersMeans) {
    this.#means = means;
  }

  get areSomeGivenUp(): boolean {
    return this.#givenUp.size > 0;
  }

  async giveOneUp(): Promise<void> {
    const { random, requests, shop, tell } = this.#means;
    const code = random.pick(platformCode.options);
    const path = 'api/platform-accounts/remove/';
    const platform_account_id = accountInUseOf(shop.seller, code)?.platformAccountId;
    const asked = await requests.post(path, {
      platform_account_id,
      confirmed_unsent_purchase_greeting_count: null,
    });
    const answer = await requests.post(path, {
      platform_account_id,
      confirmed_unsent_purchase_greeting_count: asked?.body.unsent_purchase_greeting_count ?? 0,
    });
    // The server refuses while something is being listed with the account.
    if (answer?.httpStatus !== 200) return;
    tell(`gives up the account on ${code}`);
    this.#givenUp.add(code);
  }

  async comeBack(): Promise<void> {
    for (const code of this.#givenUp) {
      this.#means.tell(`comes back with the account on ${code}`);
      await this.#means.requests.post('api/platform-accounts/add/', {
        platform_code: code,
        external_account_id: DEMO_ACCOUNT.accountId,
        display_name: DEMO_ACCOUNT.displayName,
        reported_external_account_id: DEMO_ACCOUNT.accountId,
        answered_question: 'ADDITION',
      });
    }
    this.#givenUp.clear();
  }
}

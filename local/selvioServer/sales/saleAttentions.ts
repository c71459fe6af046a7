import type { Attention } from '../products/attention.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { saleIntakesOf } from './saleIntakes.ts';

/** Sales of the product that only the seller can settle. */
export function saleAttentionsOf(
  seller: SellerState,
  { listingSettings }: Product,
  _now: Date,
): readonly Attention[] {
  return saleIntakesOf(seller)
    .intakes.filter(
      ({ externalItemId, platformAccountId, state }) =>
        state === 'UNCONFIRMED' &&
        listingSettings.some(
          (setting) =>
            setting.platformAccountId === platformAccountId &&
            setting.pages.some((page) => page.externalItemId === externalItemId),
        ),
    )
    .map(({ platformAccountId, saleIntakeId }) => ({
      kind: 'SALE_INTAKE_UNCONFIRMED',
      subject_id: saleIntakeId,
      subject_kind: 'SALE_INTAKE',
      platform_account_id: platformAccountId,
      warning_content_hash: null,
      is_failure_retryable: false,
    }));
}

import type { Attention } from '../products/attention.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { cancellationQuestionOf } from './cancellationQuestion.ts';
import { saleIntakesOf } from './saleIntakes.ts';
import { shortageOf } from './soldPieces.ts';
import { findPageOfTrade } from './tradeLookup.ts';

/** Sales of the product that only the seller can settle. */
export function saleAttentionsOf(
  seller: SellerState,
  product: Product,
  _now: Date,
): readonly Attention[] {
  return [
    ...product.variations
      .filter(({ variationId }) => shortageOf(seller, variationId) > 0)
      .map(({ variationId }) =>
        attentionOf('DOUBLE_SALE_UNCONFIRMED', 'VARIATION', variationId, null),
      ),
    ...cancellationAttentionsOf(seller, product),
    ...intakeAttentionsOf(seller, product),
  ];
}

function cancellationAttentionsOf(seller: SellerState, product: Product): readonly Attention[] {
  return product.trades.flatMap((trade) => {
    const { cancellation } = trade;
    const question = cancellation && cancellationQuestionOf(seller, { product, trade });
    if (!question) return [];
    return {
      ...attentionOf(
        'SALE_CANCELLATION_REPLY_AWAITED',
        'SALE_CANCELLATION',
        cancellation.saleCancellationId,
        findPageOfTrade(seller, { product, trade })?.setting.platformAccountId ?? null,
      ),
      cancellation_question: question,
    };
  });
}

function intakeAttentionsOf(
  seller: SellerState,
  { listingSettings }: Product,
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
    .map(({ platformAccountId, saleIntakeId }) =>
      attentionOf('SALE_INTAKE_UNCONFIRMED', 'SALE_INTAKE', saleIntakeId, platformAccountId),
    );
}

function attentionOf(
  kind: Attention['kind'],
  subjectKind: Attention['subject_kind'],
  subjectId: number,
  platformAccountId: number | null,
): Attention {
  return {
    kind,
    subject_id: subjectId,
    subject_kind: subjectKind,
    platform_account_id: platformAccountId,
    warning_content_hash: null,
    is_failure_retryable: false,
  };
}

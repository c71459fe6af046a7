import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { platformFailureGuideOf } from '#screens/catalogue/guides/platformFailureGuide.ts';
import { WITHDRAWAL_FAILED_TEXT } from '#screens/catalogue/product/listingStandings.ts';
import type {
  Attention,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** After the marketplace's own words: what follows is for whoever looks into the failure. */
const CLUE_MARK = '〔手がかり〕';

/** What the marketplace refuses, with its reason: without it the seller can't do anything about it. */
export function platformRefusalNoticesOf(
  listingSetting: ListingSetting | null,
  product: Pick<ProductDetail, 'attentions'>,
  platformName: string,
): readonly CustomerNotice[] {
  const noticesOf = (kind: AttentionKind, failureText: string, outlook: readonly string[]) => {
    const attention = attentionOfListing(kind, listingSetting, product);
    if (!attention) return [];
    const { errorNumber = null, platformMessage = null } = attention.contentIssueWarning ?? {};
    const [ownWords = ''] = platformMessage?.split(CLUE_MARK) ?? [];
    const reason =
      ownWords.trim() || (errorNumber && platformFailureGuideOf(errorNumber, platformName));
    const lines = [`${platformName}${failureText}。`, ...(reason ? [reason] : []), ...outlook];
    return [{ text: lines.join('\n'), errorNumber: errorNumber ?? '' }];
  };
  return [
    ...noticesOf(AttentionKind.WITHDRAWAL_FAILED, `の${WITHDRAWAL_FAILED_TEXT}`, [
      '時間をおいて、Selvio がもう一度取り下げます。',
    ]),
    ...noticesOf(AttentionKind.CONTENT_SYNC_FAILED, 'に内容を反映できませんでした', []),
  ];
}

/** The product's attention of this kind on the listing's account. */
export function attentionOfListing(
  kind: AttentionKind,
  listingSetting: ListingSetting | null,
  { attentions = [] }: Pick<ProductDetail, 'attentions'>,
): Attention | null {
  return (
    attentions.find(
      (one) => one.kind === kind && one.platformAccountId === listingSetting?.platformAccountId,
    ) ?? null
  );
}

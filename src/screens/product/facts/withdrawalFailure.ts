import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { platformFailureGuideOf } from '#screens/catalogue/guides/platformFailureGuide.ts';
import type {
  Attention,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** After the marketplace's own words: what follows is for whoever looks into the failure. */
const CLUE_MARK = '〔手がかり〕';

export const WITHDRAWAL_FAILED_TEXT = '取り下げができませんでした';

/** Something on the marketplace is to go, and it still refuses. */
export function withdrawalFailureNoticeOf(
  listingSetting: ListingSetting | null,
  product: Pick<ProductDetail, 'attentions'>,
  platformName: string,
): CustomerNotice | null {
  const attention = attentionOfListing(AttentionKind.WITHDRAWAL_FAILED, listingSetting, product);
  if (!attention) return null;
  const { errorNumber = null, platformMessage = null } = attention.contentIssueWarning ?? {};
  const [ownWords = ''] = platformMessage?.split(CLUE_MARK) ?? [];
  const reason =
    ownWords.trim() || (errorNumber && platformFailureGuideOf(errorNumber, platformName));
  const lines = [
    `${platformName}の${WITHDRAWAL_FAILED_TEXT}。`,
    ...(reason ? [reason] : []),
    '時間をおいて、Selvio がもう一度取り下げます。',
  ];
  return { text: lines.join('\n'), errorNumber: errorNumber ?? '' };
}

/** One of the marketplace's account. */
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

import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  DUPLICATE_PAIRS_ENTRANCE_TONES,
  type DuplicateProductPairsEntranceKind,
} from './duplicatePairs/duplicatePairsEntrance.ts';

export enum SellerAttentionBandPlacement {
  /** At phone width. */
  BELOW_TABS = 'BELOW_TABS',
  HEAD_LINE = 'HEAD_LINE',
}

/** Null stands for marketplaces that aren't known yet. */
export function shouldGuidePlatformSelection(
  selectedPlatforms: readonly unknown[] | null,
): boolean {
  return selectedPlatforms?.length === 0;
}

/** All but the one that the band shows as its summary. */
export function otherSellerAttentionCountOf({
  lines,
  hiddenLineCount,
}: {
  readonly lines: readonly unknown[];
  readonly hiddenLineCount: number;
}): number {
  return lines.length + hiddenLineCount - 1;
}

/** In the head line there may be room for the shortened text only. */
export function attentionLookOf({
  sellerAttentionLineCount,
  hiddenLineCount,
  duplicatePairsEntranceKind,
}: {
  readonly sellerAttentionLineCount: number;
  readonly hiddenLineCount: number;
  readonly duplicatePairsEntranceKind: DuplicateProductPairsEntranceKind | null;
}): { readonly tone: NoticeBandTone; readonly shortenedText: string | null } {
  const tone =
    sellerAttentionLineCount > 0 || duplicatePairsEntranceKind === null
      ? NoticeBandTone.ATTENTION
      : DUPLICATE_PAIRS_ENTRANCE_TONES[duplicatePairsEntranceKind];
  const count =
    sellerAttentionLineCount + hiddenLineCount + (duplicatePairsEntranceKind === null ? 0 : 1);
  return { tone, shortenedText: tone === NoticeBandTone.PLAIN ? null : `要対応 ${count} 件` };
}

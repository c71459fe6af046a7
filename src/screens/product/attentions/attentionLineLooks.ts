import { valuesByAttentionLineOf } from '#screens/attentions/attentionsByLine.ts';
import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';

const FAILING_KINDS: readonly (AttentionKind | null)[] = [
  AttentionKind.LISTING_FAILED,
  AttentionKind.LISTING_FAILURES_CONTINUING,
  AttentionKind.CONTENT_SYNC_FAILED,
  AttentionKind.WITHDRAWAL_FAILED,
  AttentionKind.BUNDLE_ACCEPT_FAILED,
];

export function attentionBandToneOf(
  attentions: readonly Pick<Attention, 'kind'>[] | undefined,
): NoticeBandTone {
  return attentions?.some((attention) => toneOf(attention) === NoticeBandTone.DANGER)
    ? NoticeBandTone.DANGER
    : NoticeBandTone.ATTENTION;
}

/** The first attention of a line decides its look. */
export function attentionLineLooksOf(
  attentions: readonly Pick<Attention, 'kind' | 'platformAccountId'>[] | undefined,
  accountPlatforms: readonly AccountPlatform[],
): ReadonlyMap<string, { readonly tone: NoticeBandTone }> {
  const tonesByLine = valuesByAttentionLineOf(attentions, accountPlatforms, toneOf);
  return new Map(
    [...tonesByLine].map(([lineIdentity, [tone = NoticeBandTone.ATTENTION]]) => [
      lineIdentity,
      { tone },
    ]),
  );
}

function toneOf({ kind }: Pick<Attention, 'kind'>): NoticeBandTone {
  return FAILING_KINDS.includes(kind) ? NoticeBandTone.DANGER : NoticeBandTone.ATTENTION;
}

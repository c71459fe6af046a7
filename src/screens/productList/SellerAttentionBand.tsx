import type { ReactNode } from 'react';
import { AttentionLineAction } from '#screens/attentions/AttentionLineAction.tsx';
import { NoticeBandSizing } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import {
  type AccountPlatform,
  sellerAttentionBandOf,
} from '#screens/catalogue/product/attentionLines.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import { NoticeLinesBand } from '#screens/kit/bands/NoticeLinesBand.tsx';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { NOTIFICATION_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import type { DuplicateProductPairsEntranceKind } from './duplicatePairs/duplicatePairsEntrance.ts';
import {
  attentionLookOf,
  otherSellerAttentionCountOf,
  SellerAttentionBandPlacement,
} from './headLineAttention.ts';
import { attentionProductCountTextOf } from './state/productListTexts.ts';
import { PRODUCT_LIST_SEARCH_WORDS as WORDS } from './state/productListWords.ts';

export type SellerAttentionFacts = {
  readonly sellerAttentions: readonly Pick<Attention, 'kind' | 'platformAccountId'>[] | undefined;
  readonly accountPlatforms: readonly AccountPlatform[];
  readonly reportedLogins: ReportedPlatformLogins;
  /** Null while it isn't known. */
  readonly attentionProductCount: number | null;
  readonly onAttentionProductsShown: () => void;
};

type DuplicatePairsLine = {
  readonly kind: DuplicateProductPairsEntranceKind;
  readonly text: string;
  readonly content: ReactNode;
};

/** Everything that waits for the seller, in one line that opens a window. */
export function SellerAttentionBand({
  placement,
  duplicatePairsLine = null,
  sellerAttentions,
  accountPlatforms,
  reportedLogins,
  attentionProductCount,
  onAttentionProductsShown,
}: SellerAttentionFacts & {
  readonly placement: SellerAttentionBandPlacement;
  readonly duplicatePairsLine?: DuplicatePairsLine | null;
}) {
  const band = sellerAttentionBandOf(sellerAttentions, accountPlatforms, reportedLogins);
  const showingButton = (
    <button type="button" onClick={onAttentionProductsShown} className={buttonLinkClass}>
      {WORDS.attentionOnlyShowing}
    </button>
  );
  const countText = attentionProductCount ? attentionProductCountTextOf(attentionProductCount) : '';
  const lines = [
    // A lost login comes first: until it is back, what has sold stays on sale elsewhere.
    ...(band?.lines ?? []).map((line) => ({
      lineIdentity: line.lineIdentity,
      text: line.text,
      content: (
        <LineWithAction text={line.text}>
          <AttentionLineAction line={line} />
        </LineWithAction>
      ),
    })),
    ...(countText
      ? [
          {
            lineIdentity: 'attention-product-count',
            text: countText,
            content: <LineWithAction text={countText}>{showingButton}</LineWithAction>,
          },
        ]
      : []),
    ...(duplicatePairsLine
      ? [{ lineIdentity: 'duplicate-product-pairs', ...duplicatePairsLine }]
      : []),
  ];
  const [firstLine] = lines;
  if (!firstLine) return null;

  const hiddenLineCount = band?.hiddenLineCount ?? 0;
  const otherCount = otherSellerAttentionCountOf({ lines, hiddenLineCount });
  const isInHeadLine = placement === SellerAttentionBandPlacement.HEAD_LINE;
  const look = attentionLookOf({
    sellerAttentionLineCount: lines.length - (duplicatePairsLine ? 1 : 0),
    hiddenLineCount,
    duplicatePairsEntranceKind: duplicatePairsLine?.kind ?? null,
  });
  return (
    <NoticeLinesBand
      bandLabel="要対応"
      tone={look.tone}
      sizing={isInHeadLine ? NoticeBandSizing.CONTENT_WIDTH : NoticeBandSizing.PLACEMENT_WIDTH}
      isOneLineOnWideWindow
      summaryText={firstLine.text}
      shortenedText={(isInHeadLine && look.shortenedText) || undefined}
      detailLabel={otherCount > 0 ? `ほか ${otherCount} 件` : '詳しく'}
      lines={lines}
      footer={
        (hiddenLineCount > 0 || attentionProductCount === null) && (
          <div className="flex flex-col gap-2">
            {hiddenLineCount > 0 && (
              <LineWithAction text={`ほか ${hiddenLineCount} 件`}>
                <LinkConfirmingLeaving
                  to={NOTIFICATION_SCREEN_PATH_IN_FRAME}
                  className={buttonLinkClass}
                >
                  通知を開く
                </LinkConfirmingLeaving>
              </LineWithAction>
            )}
            {attentionProductCount === null && (
              <LineWithAction text={WORDS.attentionProductsLine}>{showingButton}</LineWithAction>
            )}
          </div>
        )
      }
    />
  );
}

function LineWithAction({
  text,
  children,
}: {
  readonly text: string;
  readonly children: ReactNode;
}) {
  return (
    <div className="flex flex-wrap items-center gap-2">
      <span className="min-w-0 flex-1 basis-40">{text}</span>
      {children}
    </div>
  );
}

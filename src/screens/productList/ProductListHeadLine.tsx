import type { ReactNode } from 'react';
import {
  DuplicateProductPairsLineContent,
  useDuplicateProductPairsEntrance,
} from './duplicatePairs/DuplicateProductPairsEntranceBand.tsx';
import type { DuplicateProductPairsPorts } from './duplicatePairs/duplicateProductPairsPorts.ts';
import { SellerAttentionBandPlacement } from './headLineAttention.ts';
import { SellerAttentionBand, type SellerAttentionFacts } from './SellerAttentionBand.tsx';

/** The top of the list on a wide window. */
export function ProductListHeadLine({
  head,
  tabs,
  attention,
}: {
  readonly head: ReactNode;
  readonly tabs: ReactNode;
  readonly attention: ReactNode;
}) {
  return (
    <div className="flex items-center gap-4 border-b border-line">
      <div className="shrink-0 empty:hidden">{head}</div>
      <div className="-mb-px min-w-0 shrink self-end">{tabs}</div>
      {/* Its width decides how much of the text has room. */}
      <div className="@container flex min-w-36 flex-1 basis-0 justify-end">{attention}</div>
    </div>
  );
}

export function HeadLineAttention({
  duplicatePairsPorts,
  ...facts
}: SellerAttentionFacts & {
  readonly duplicatePairsPorts: DuplicateProductPairsPorts | undefined;
}) {
  return duplicatePairsPorts ? (
    <AttentionWithDuplicatePairs duplicatePairsPorts={duplicatePairsPorts} {...facts} />
  ) : (
    <SellerAttentionBand placement={SellerAttentionBandPlacement.HEAD_LINE} {...facts} />
  );
}

function AttentionWithDuplicatePairs({
  duplicatePairsPorts,
  ...facts
}: SellerAttentionFacts & { readonly duplicatePairsPorts: DuplicateProductPairsPorts }) {
  const { entrance, pressEntrance, sheet } = useDuplicateProductPairsEntrance(duplicatePairsPorts);
  return (
    <>
      <SellerAttentionBand
        placement={SellerAttentionBandPlacement.HEAD_LINE}
        duplicatePairsLine={
          entrance && {
            kind: entrance.kind,
            text: entrance.text,
            content: (
              <DuplicateProductPairsLineContent entrance={entrance} onPress={pressEntrance} />
            ),
          }
        }
        {...facts}
      />
      {sheet}
    </>
  );
}

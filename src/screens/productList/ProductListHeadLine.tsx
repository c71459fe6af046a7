import type { ReactNode } from 'react';
import {
  DuplicateProductPairsLineContent,
  useDuplicateProductPairsEntrance,
} from './duplicatePairs/DuplicateProductPairsEntrance.tsx';
import type { DuplicateProductPairsPorts } from './duplicatePairs/duplicateProductPairsPorts.ts';
import type { SellerAttentionBandPlacement } from './headLineAttention.ts';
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

type ProductListAttentionInputs = SellerAttentionFacts & {
  readonly placement: SellerAttentionBandPlacement;
  readonly duplicatePairsPorts: DuplicateProductPairsPorts | undefined;
};

/** All that waits for the seller, in one line: more would push the products away. */
export function ProductListAttention({
  duplicatePairsPorts,
  ...inputs
}: ProductListAttentionInputs) {
  return duplicatePairsPorts ? (
    <AttentionWithDuplicatePairs duplicatePairsPorts={duplicatePairsPorts} {...inputs} />
  ) : (
    <SellerAttentionBand {...inputs} />
  );
}

function AttentionWithDuplicatePairs({
  duplicatePairsPorts,
  ...inputs
}: ProductListAttentionInputs & { readonly duplicatePairsPorts: DuplicateProductPairsPorts }) {
  const { entrance, pressEntrance, sheet } = useDuplicateProductPairsEntrance(duplicatePairsPorts);
  return (
    <>
      <SellerAttentionBand
        duplicatePairsLine={
          entrance && {
            kind: entrance.kind,
            text: entrance.text,
            content: (
              <DuplicateProductPairsLineContent entrance={entrance} onPress={pressEntrance} />
            ),
          }
        }
        {...inputs}
      />
      {sheet}
    </>
  );
}

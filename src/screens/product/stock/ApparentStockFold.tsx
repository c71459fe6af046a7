import type { ReactNode } from 'react';
import { SummaryPlacement } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { FoldHeading } from '#screens/kit/layouts/FoldHeading.tsx';
import { SHOWN_IN_VARIATION_CARDS_CLASS } from '#screens/kit/tradesAndListings/variationLineClasses.ts';
import { ApparentStockHint } from '#screens/productFields/ApparentStockInput.tsx';

/** The values mark the places of the folds. */
export enum StockAndVariationsFoldKind {
  APPARENT_STOCK = 'apparent-stock',
  VARIATION_FIELDS = 'variation-fields',
}

type FoldInputs = {
  readonly isOpen: boolean;
  readonly onOpenChange: (isOpen: boolean) => void;
  readonly children: ReactNode;
};

export function ApparentStockFold({
  summary,
  isOpen,
  onOpenChange,
  children,
}: FoldInputs & { readonly summary: string }) {
  return (
    <FoldPlace kind={StockAndVariationsFoldKind.APPARENT_STOCK}>
      <FoldHeading
        label="見かけの在庫（フリマごとに出す数）"
        contentText={summary}
        contentPlacement={SummaryPlacement.BELOW_LABEL_ON_NARROW}
        trailing={<ApparentStockHint />}
        isOpen={isOpen}
        onPress={() => onOpenChange(!isOpen)}
      />
      {isOpen && children}
    </FoldPlace>
  );
}

export function VariationFieldsFold({
  isSkuInLines,
  isOpen,
  onOpenChange,
  children,
}: FoldInputs & {
  /** The table has a column for it; cards have none. */
  readonly isSkuInLines: boolean;
}) {
  return (
    <FoldPlace kind={StockAndVariationsFoldKind.VARIATION_FIELDS}>
      <FoldHeading
        label="種類ごとの項目"
        contentText={
          <>
            <span className={isSkuInLines ? SHOWN_IN_VARIATION_CARDS_CLASS : undefined}>SKU・</span>
            JAN・タイトルと説明
          </>
        }
        isOpen={isOpen}
        onPress={() => onOpenChange(!isOpen)}
      />
      {isOpen && children}
    </FoldPlace>
  );
}

function FoldPlace({
  kind,
  children,
}: {
  readonly kind: StockAndVariationsFoldKind;
  readonly children: ReactNode;
}) {
  return (
    <div data-stock-and-variations-fold={kind} className="flex scroll-my-4 flex-col gap-2">
      {children}
    </div>
  );
}

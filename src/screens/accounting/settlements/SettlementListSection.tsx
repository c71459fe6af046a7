import { useId } from 'react';
import { CardTablePlace } from '#screens/catalogue/lists/cardTablePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { PageNavigation } from '#screens/kit/layouts/PageNavigation.tsx';
import type { CardTableColumn } from '#screens/kit/tables/cardTableInputs.ts';
import type { AccountingPageView } from '../accountingPaging.ts';
import { MoneyTable } from './MoneyTable.tsx';
import type { SettlementLineView } from './settlementsView.ts';
import { amountColumnsOf } from './settlementTableColumns.ts';

export function SettlementListSection({
  settlementLines,
  page: { nextOffset, previousOffset, rangeText },
  onPageChange,
}: {
  readonly settlementLines: readonly SettlementLineView[];
  readonly page: AccountingPageView;
  readonly onPageChange: (offset: number) => void;
}) {
  const headingId = useId();
  const stepTo = (offset: number | null) => (offset === null ? null : () => onPageChange(offset));
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <h2 id={headingId} className="text-sm font-semibold">
          明細
        </h2>
        <div className="ml-auto">
          <PageNavigation
            navigationLabel="明細のページ送り"
            positionText={rangeText}
            previous={{ label: '前へ', onStep: stepTo(previousOffset) }}
            next={{ label: '次へ', onStep: stepTo(nextOffset) }}
            isCompact
          />
        </div>
      </div>
      {settlementLines.length > 0 && (
        <MoneyTable
          subjects={settlementLines}
          subjectIdentityOf={({ settlementId }) => String(settlementId)}
          columns={COLUMNS}
        />
      )}
    </section>
  );
}

const textCellClass = 'align-top';

const COLUMNS: readonly CardTableColumn<SettlementLineView>[] = [
  {
    columnName: 'occurredOn',
    heading: '日付',
    place: CardTablePlace.HEADING,
    cellClassName: cn(textCellClass, 'tabular-nums'),
    valueOf: ({ occurredOnText }) => <span className="text-xs">{occurredOnText}</span>,
  },
  {
    columnName: 'platform',
    heading: 'フリマ',
    place: CardTablePlace.HEADING,
    cellClassName: textCellClass,
    valueOf: ({ platformName }) => <span className="text-xs">{platformName}</span>,
  },
  {
    columnName: 'kind',
    heading: '種別',
    cardLabel: '種別',
    place: CardTablePlace.BODY,
    cellClassName: textCellClass,
    valueOf: ({ isReversal, kindText, reversalNote }) => (
      <>
        <span className={cn(isReversal && 'text-danger')}>{kindText}</span>
        {reversalNote && (
          <span className="block text-xs whitespace-normal text-ink-faint in-data-[card-table-form=TABLE]:max-w-19">
            {reversalNote}
          </span>
        )}
      </>
    ),
  },
  {
    columnName: 'productName',
    heading: '商品名',
    place: CardTablePlace.HEADING,
    isSubjectHeading: true,
    cellClassName: cn(textCellClass, 'in-data-[card-table-form=CARD]:w-full'),
    valueOf: ({ productNameText, quantityText }) => (
      <>
        <span
          title={productNameText}
          className="block font-medium in-data-[card-table-form=TABLE]:line-clamp-2 in-data-[card-table-form=TABLE]:max-w-28 in-data-[card-table-form=TABLE]:whitespace-normal @min-[72rem]/table:in-data-[card-table-form=TABLE]:max-w-44"
        >
          {productNameText}
        </span>
        {quantityText && <span className="block text-xs text-ink-faint">{quantityText}</span>}
      </>
    ),
  },
  // Amounts come early: in a narrow window the seller scrolls to the columns after them.
  ...amountColumnsOf(CardTablePlace.DETAIL),
  {
    columnName: 'product',
    heading: '商品',
    cardLabel: '商品',
    place: CardTablePlace.DETAIL,
    cellClassName: textCellClass,
    valueOf: ({ productColumn: { products, stateText } }) => (
      <>
        {stateText && <span className="text-xs text-ink-faint">{stateText}</span>}
        {products.map(({ coverImage, name, productId }) => (
          <span key={productId} className="flex max-w-28 items-center gap-1.5 text-xs">
            <img
              loading="lazy"
              src={coverImage.signedUrl}
              alt=""
              className={cn('size-6 shrink-0 rounded-sm bg-fill object-cover', photoEdgeClass)}
            />
            <span className="truncate">{name}</span>
          </span>
        ))}
      </>
    ),
  },
  {
    columnName: 'sale',
    heading: '売却',
    cardLabel: '売却',
    place: CardTablePlace.DETAIL,
    cellClassName: textCellClass,
    valueOf: ({ saleText }) => (
      <span className="block max-w-28 text-xs whitespace-normal">{saleText}</span>
    ),
  },
];

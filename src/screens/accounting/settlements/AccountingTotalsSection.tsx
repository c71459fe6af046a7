import { useId } from 'react';
import { CardTablePlace } from '#screens/catalogue/lists/cardTablePolicy.ts';
import type { CardTableColumn } from '#screens/kit/tables/cardTableInputs.ts';
import { MoneyTable } from './MoneyTable.tsx';
import type { AccountingSettlementsView, TotalLineView } from './settlementsView.ts';
import { AMOUNT_COLUMN_LOOK, amountColumnsOf } from './settlementTableColumns.ts';

/** What the period's totals consist of. */
export function AccountingTotalsSection({
  view: { currencyTotalLines, platformTotalLines },
}: {
  readonly view: Pick<AccountingSettlementsView, 'currencyTotalLines' | 'platformTotalLines'>;
}) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-2">
      <h3 id={headingId} className="text-sm font-semibold">
        フリマごとの内訳
      </h3>
      <MoneyTable
        subjects={[...platformTotalLines, ...currencyTotalLines]}
        subjectIdentityOf={({ totalId }) => totalId}
        columns={COLUMNS}
      />
    </section>
  );
}

const COLUMNS: readonly CardTableColumn<TotalLineView>[] = [
  {
    columnName: 'label',
    heading: 'フリマ',
    place: CardTablePlace.HEADING,
    isSubjectHeading: true,
    valueOf: ({ label }) => <span className="font-medium">{label}</span>,
  },
  {
    ...AMOUNT_COLUMN_LOOK,
    columnName: 'settlementCount',
    heading: '件数',
    cardLabel: '件数',
    place: CardTablePlace.BODY,
    valueOf: ({ settlementCountText }) => settlementCountText,
  },
  ...amountColumnsOf(CardTablePlace.BODY),
];

import { CardTable } from '#screens/kit/tables/CardTable.tsx';
import type { CardTableInputs } from '#screens/kit/tables/cardTableInputs.ts';

/** A table with narrow cells for many columns, in a frame. Cards that replace it stand without the frame. */
export function MoneyTable<Line>(inputs: CardTableInputs<Line>) {
  return (
    <div className="has-data-[card-table-form=TABLE]:overflow-clip has-data-[card-table-form=TABLE]:rounded-xl has-data-[card-table-form=TABLE]:border has-data-[card-table-form=TABLE]:border-line has-data-[card-table-form=TABLE]:bg-white has-data-[card-table-form=TABLE]:shadow-xs">
      <CardTable
        {...inputs}
        className="in-data-[card-table-form=TABLE]:[&_td]:px-1.5 in-data-[card-table-form=TABLE]:[&_th]:px-1.5 in-data-[card-table-form=TABLE]:[&_tr>:first-child]:pl-4 in-data-[card-table-form=TABLE]:[&_tr>:last-child]:pr-4"
      />
    </div>
  );
}

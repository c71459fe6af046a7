import { HandCoinsIcon } from 'lucide-react';
import { useId, useState } from 'react';
import type { SoldSale, SoldSales } from '#screens/catalogue/sales/saleRecords.ts';
import {
  EventGroupHeading,
  EventGroupLoading,
  EventGroupTableSurface,
} from '#screens/kit/eventLines/EventGroup.tsx';
import { EventColumnInset, EventGroupFootnote } from '#screens/kit/eventLines/EventGroupColumn.tsx';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { SaleReturnSheet } from './SaleReturnSheet.tsx';
import { SoldSalesTable } from './SoldSalesTable.tsx';
import type { SalesReading, TargetKindsReading } from './salesReading.ts';
import type { SalesScreenPorts } from './salesScreenPorts.ts';
import { moreSalesTextOf } from './soldSales.ts';

const GROUP_NAME = '売れた取引';
const NOT_READ = { record: null, notice: null };

/** What was sold, and where. */
export function SoldSalesSection({
  ports,
  reading,
  targetKindsReading,
  isHeld,
  onReturnSheetClosed,
}: {
  readonly ports: SalesScreenPorts;
  readonly reading: SalesReading<SoldSales>;
  readonly targetKindsReading: TargetKindsReading;
  /** While held, the section looks as if it were still being read. */
  readonly isHeld: boolean;
  readonly onReturnSheetClosed: () => void;
}) {
  const headingId = useId();
  const latest = useRecordReading(reading);
  const { record, notice } = isHeld ? NOT_READ : latest;
  const { record: targetKinds } = useRecordReading(targetKindsReading);
  const [returnedSale, setReturnedSale] = useState<SoldSale | null>(null);
  const soldSales = record?.content;
  const moreSalesText = soldSales && moreSalesTextOf(soldSales);
  if (soldSales?.totalCount === 0 && !notice) {
    return (
      <section aria-label={GROUP_NAME}>
        <EventGroupTableSurface>
          <EmptyState
            icon={<HandCoinsIcon />}
            title="売れた取引はありません"
            description="フリマで売れると、ここに並びます。在庫を減らし、ほかのフリマの出品を取り下げます。"
          />
        </EventGroupTableSurface>
      </section>
    );
  }
  // No heading yet: sales that wait for the seller may come to stand above it.
  if (!record && !notice) {
    return <EventGroupLoading label="売れた取引を読み込み中" lineCount={5} />;
  }
  return (
    <section aria-labelledby={headingId}>
      <EventGroupHeading id={headingId} groupName={GROUP_NAME} count={soldSales?.totalCount} />
      {notice && (
        <EventColumnInset className="pb-3">
          <ReadingFailure notice={notice} onReread={reading.reread} />
        </EventColumnInset>
      )}
      {record && record.content.sales.length > 0 && (
        <EventGroupTableSurface>
          <SoldSalesTable
            sales={record.content.sales}
            readAt={record.readAt}
            targetKinds={targetKinds}
            onReturn={setReturnedSale}
          />
        </EventGroupTableSurface>
      )}
      {moreSalesText && <EventGroupFootnote>{moreSalesText}</EventGroupFootnote>}
      {returnedSale && (
        <SaleReturnSheet
          sale={returnedSale}
          serverPort={ports.serverPort}
          salesReading={reading}
          followUpPorts={ports.notificationPorts?.answerPorts}
          onClose={() => {
            setReturnedSale(null);
            onReturnSheetClosed();
          }}
        />
      )}
    </section>
  );
}

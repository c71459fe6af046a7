import { useState } from 'react';
import type { BulkOperationItemsPage } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { newPagedReading, type PagedReading } from '#screens/catalogue/saving/pagedReading.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { BULK_HISTORY_PAGE_SIZE, BULK_HISTORY_REREADING_MILLISECONDS } from '../bulkHistory.ts';
import { BulkOperationItemsTab } from '../bulkOperationDetail.ts';
import type { BulkOperationDetailScreenPorts } from './createBulkOperationDetailScreenPorts.ts';

const { ALL, FAILED } = BulkOperationItemsTab;

type ShownItems = {
  readonly tab: BulkOperationItemsTab;
  readonly items: PagedReading<BulkOperationItemsPage>;
  /** The last page that was read of all items. The first reading always gives one. */
  readonly pageOfAll: BulkOperationItemsPage | null;
};

/** The items of one operation. It opens on those that failed, if there are any. */
export function useBulkOperationItems(
  { serverPort }: BulkOperationDetailScreenPorts,
  bulkOperationId: string,
) {
  const newItems = (tab: BulkOperationItemsTab) =>
    newPagedReading<BulkOperationItemsPage>({
      pageSize: BULK_HISTORY_PAGE_SIZE,
      totalCountOf: ({ totalCount }) => totalCount,
      read: (offset) =>
        serverPort.readBulkOperationItems(
          bulkOperationId,
          offset,
          BULK_HISTORY_PAGE_SIZE,
          tab === FAILED,
        ),
    });
  const [shown, setShown] = useState<ShownItems>(() => ({
    tab: ALL,
    items: newItems(ALL),
    pageOfAll: null,
  }));
  const { items, tab } = shown;
  const { notice, record } = useRecordReading(items.reading);
  useRepeatedReread(items.reading.reread, BULK_HISTORY_REREADING_MILLISECONDS);
  const pageOfAll = tab === ALL && record ? record.content : shown.pageOfAll;
  const chooseTab = (chosen: BulkOperationItemsTab) =>
    setShown({ tab: chosen, items: newItems(chosen), pageOfAll });

  const [isOpening, setIsOpening] = useState(true);
  if (isOpening && record) {
    setIsOpening(false);
    if (record.content.failedItemCount > 0) chooseTab(FAILED);
  }
  return {
    tab,
    chooseTab,
    /** Null while the tab is read for the first time. */
    page: record,
    notice,
    /** What is known of the operation, also while a tab is read. */
    operation: record?.content ?? pageOfAll,
    itemCount: pageOfAll?.totalCount ?? 0,
    stepTo: items.stepTo,
    reread: items.reading.reread,
  };
}

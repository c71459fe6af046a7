import { useCallback, useEffect, useEffectEvent } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ReadingNoticeLine } from '#screens/kit/notices/ReadingNoticeLine.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { SelvioImportScreenServer } from '#screens/server/imports/importScreenServer.ts';
import { describeBulkImportItems, isBulkImportGoingOn } from './bulkImportItems.ts';
import { useScreenReading } from './useScreenReading.ts';

const REREADING_MILLISECONDS = 3000;

/** How far a started import is. */
export function BulkImportResults({
  ports: { serverPort },
  bulkOperationId,
  startedText,
  onProgress,
}: {
  readonly ports: {
    readonly serverPort: Pick<SelvioImportScreenServer, 'readBulkImportItems'>;
  };
  readonly bulkOperationId: number;
  /** Tells how many listings were started. Shown only until the progress is read, which counts products. */
  readonly startedText: string | null;
  /** Called whenever items are in another state than before. */
  readonly onProgress: () => void;
}) {
  const read = useCallback(
    () => serverPort.readBulkImportItems(bulkOperationId),
    [serverPort, bulkOperationId],
  );
  const { notice, record, reread } = useScreenReading(read);
  const statesText = record?.importItems.map(({ state }) => state).join(' ');
  const tellProgress = useEffectEvent(onProgress);
  useEffect(() => {
    if (statesText !== undefined) tellProgress();
  }, [statesText]);
  const description = record && describeBulkImportItems(record);
  return (
    <>
      {(!record || isBulkImportGoingOn(record)) && <Rereading reread={reread} />}
      {notice && <ReadingNoticeLine notice={notice} />}
      {!description && startedText !== null && (
        <p role="status" className="text-xs text-success">
          {startedText}
        </p>
      )}
      {description && (
        <section className={cn(surfaceClass, 'flex flex-col gap-2 px-4 py-3')}>
          <p role="status" className="text-sm font-medium">
            {wholeCounts(description.headline)}
          </p>
          {description.itemViews.length > 0 && (
            <ul className="flex max-h-56 flex-col gap-1 overflow-y-auto text-xs wrap-anywhere">
              {description.itemViews.map((item) => (
                <li key={item.bulkOperationItemId}>
                  {item.targetName} <span className="text-ink-faint">{item.stateLabel}</span>
                  {item.notice && <ScreenNoticeLine notice={item.notice} tone="warning" />}
                </li>
              ))}
            </ul>
          )}
        </section>
      )}
    </>
  );
}

function Rereading({ reread }: { readonly reread: () => Promise<void> }) {
  useRepeatedReread(reread, REREADING_MILLISECONDS);
  return null;
}

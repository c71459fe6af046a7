import { useMemo } from 'react';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { AwaitingConfirmationPorts } from '#screens/server/imports/importStartPorts.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import { AwaitingConfirmationCards } from './AwaitingConfirmationCards.tsx';
import {
  awaitingConfirmationsNotice,
  confirmationsOfLinksTo,
  type LinkedVariations,
} from './awaitingConfirmations.ts';

const REREADING_MILLISECONDS = 5000;

/** Imports that go on only after the seller has answered. */
export function AwaitingConfirmationsSection({
  ports,
  platforms,
  linkedVariations,
  isImportRunning = false,
}: {
  readonly ports: AwaitingConfirmationPorts;
  readonly platforms: ImportScreenSetup['platforms'];
  /** Given for one product: then only links to it are asked about. */
  readonly linkedVariations?: LinkedVariations;
  /** A running import may begin to wait at any moment. */
  readonly isImportRunning?: boolean | undefined;
}) {
  const { readAwaitingImportConfirmations } = ports.serverPort;
  const reading = useMemo(
    () => newServerReading(readAwaitingImportConfirmations),
    [readAwaitingImportConfirmations],
  );
  const { notice, record } = useRecordReading(reading);
  const confirmations =
    record && (linkedVariations ? confirmationsOfLinksTo(linkedVariations, record) : record);
  const countText = confirmations && awaitingConfirmationsNotice(confirmations.length);
  return (
    <>
      {isImportRunning && <Rereading reread={reading.reread} />}
      {notice && <ReadingFailure notice={notice} onReread={reading.reread} />}
      {countText && (
        <p role="status" className="text-xs text-warning">
          {wholeCounts(countText)}
        </p>
      )}
      {confirmations && (
        <AwaitingConfirmationCards
          ports={ports}
          platforms={platforms}
          confirmations={confirmations}
          reading={reading}
        />
      )}
    </>
  );
}

function Rereading({ reread }: { readonly reread: () => Promise<void> }) {
  useRepeatedReread(reread, REREADING_MILLISECONDS);
  return null;
}

import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useScreenReading } from '#screens/listingLinks/useScreenReading.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import { AwaitingConfirmationCards } from './AwaitingConfirmationCards.tsx';
import { awaitingConfirmationsNotice } from './awaitingConfirmations.ts';

const REREADING_MILLISECONDS = 5000;

/** Imports that go on only after the seller has answered. */
export function AwaitingConfirmationsSection({
  ports,
  platforms,
  isImportRunning = false,
}: {
  readonly ports: Pick<ImportScreenPorts, 'thisDeviceId'> & {
    readonly serverPort: Pick<
      ImportScreenPorts['serverPort'],
      'readAwaitingImportConfirmations' | 'answerImportConfirmation'
    >;
  };
  readonly platforms: ImportScreenSetup['platforms'];
  /** A running import may begin to wait at any moment. */
  readonly isImportRunning?: boolean | undefined;
}) {
  const { notice, record, reread } = useScreenReading(
    ports.serverPort.readAwaitingImportConfirmations,
  );
  const countText = record && awaitingConfirmationsNotice(record.length);
  return (
    <>
      {isImportRunning && <Rereading reread={reread} />}
      {notice && <ScreenNoticeLine notice={notice} />}
      {countText && (
        <p role="status" className="text-xs text-warning">
          {wholeCounts(countText)}
        </p>
      )}
      {record && (
        <AwaitingConfirmationCards
          ports={ports}
          platforms={platforms}
          confirmations={record}
          onReread={reread}
        />
      )}
    </>
  );
}

function Rereading({ reread }: { readonly reread: () => Promise<void> }) {
  useRepeatedReread(reread, REREADING_MILLISECONDS);
  return null;
}

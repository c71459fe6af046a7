import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type { ListingSnapshotList } from '#screens/server/imports/listingSnapshots.ts';
import type { ImportScreenPorts } from './importScreenPorts.ts';

/** What the server found; with an empty text, all listings. An earlier search stays until then. */
export function useListingSnapshots({
  serverPort,
  searchText,
  readAccountCount,
}: {
  readonly serverPort: Pick<ImportScreenPorts['serverPort'], 'readListingSnapshots'>;
  readonly searchText: string;
  /** With each account that the executor has read to its end, the server has other listings. */
  readonly readAccountCount: number;
}): {
  readonly snapshots: ListingSnapshotList | null;
  readonly notice: CustomerNotice | null;
  readonly reread: () => Promise<void>;
} {
  const latestSearchText = useLatestValue(searchText);
  const reading = useMemo(
    () =>
      newServerReading(async () => {
        const searchedText = latestSearchText.current;
        const answer = await serverPort.readListingSnapshots(searchedText);
        return answer.kind === ServerAnswerKind.DONE
          ? { kind: answer.kind, doneBody: { searchedText, snapshots: answer.doneBody } }
          : answer;
      }),
    [serverPort, latestSearchText],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each changes what would be read
  useEffect(() => void reading.reread(), [reading, searchText, readAccountCount]);
  const { notice, record } = useSyncExternalStore(reading.listenForChange, reading.latest);
  // What an earlier search found is no answer to one that failed.
  const isAnswerMissing = notice !== null && record?.searchedText !== searchText;
  return {
    snapshots: isAnswerMissing ? null : (record?.snapshots ?? null),
    notice,
    reread: reading.reread,
  };
}

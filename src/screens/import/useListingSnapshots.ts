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
  /** The executor has read lists that the snapshots don't hold yet. */
  readonly areSnapshotsBehind: boolean;
  readonly notice: CustomerNotice | null;
  readonly reread: () => Promise<void>;
} {
  const latestSearchText = useLatestValue(searchText);
  const latestReadAccountCount = useLatestValue(readAccountCount);
  const reading = useMemo(
    () =>
      newServerReading(async () => {
        const searchedText = latestSearchText.current;
        const heldAccountCount = latestReadAccountCount.current;
        const answer = await serverPort.readListingSnapshots(searchedText);
        return answer.kind === ServerAnswerKind.DONE
          ? {
              kind: answer.kind,
              doneBody: { searchedText, heldAccountCount, snapshots: answer.doneBody },
            }
          : answer;
      }),
    [serverPort, latestSearchText, latestReadAccountCount],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each changes what would be read
  useEffect(() => void reading.reread(), [reading, searchText, readAccountCount]);
  const { notice, record } = useSyncExternalStore(reading.listenForChange, reading.latest);
  // What an earlier search found is no answer to one that failed.
  const isAnswerMissing = notice !== null && record?.searchedText !== searchText;
  return {
    snapshots: isAnswerMissing ? null : (record?.snapshots ?? null),
    areSnapshotsBehind:
      notice === null && record !== null && record.heldAccountCount < readAccountCount,
    notice,
    reread: reading.reread,
  };
}

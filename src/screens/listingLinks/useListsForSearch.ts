import { useCallback, useMemo, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import {
  isListBeingRead,
  previousListWarningOf,
} from '#screens/session/executorRequests/accountListReading.ts';
import { useSnapshotRefresh } from '#screens/session/executorRequests/useSnapshotRefresh.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';

type Accounts = ImportScreenSetup['platformAccounts'];

const NO_ACCOUNTS: Accounts = [];

/**
 * The server looks through the selling lists that were read last. What the seller has listed since, without
 * Selvio, is found once they are read again.
 */
export function useListsForSearch(
  { serverPort, snapshotRefreshPort }: IdLinkingPorts,
  platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[],
): {
  readonly readLists: () => Promise<void>;
  readonly isReading: boolean;
  /** Changes with each list that has been read. 0 while nobody has asked for them here. */
  readonly readAccountCount: number;
  readonly warnings: readonly CustomerNotice[];
} {
  const { hostKind } = useScreenHost();
  const [isAsked, setIsAsked] = useState(false);
  const [setup, setSetup] = useState<ServerAnswer<ImportScreenSetup> | null>(null);
  const accounts =
    setup?.kind === ServerAnswerKind.DONE ? setup.doneBody.platformAccounts : NO_ACCOUNTS;
  const { readAccountCount, readingStatusByAccountId } = useSnapshotRefresh(
    snapshotRefreshPort,
    useMemo(() => accounts.map((one) => one.platformAccountId), [accounts]),
  );
  const readLists = useCallback(async () => {
    setIsAsked(true);
    if (!snapshotRefreshPort) return;
    setSetup(await serverPort.readImportScreenSetup(ScreenOperation.FIND_ID_LINK_CANDIDATES));
  }, [serverPort, snapshotRefreshPort]);

  const warningOf = (label: string, platformAccountId: number) =>
    previousListWarningOf(label, platformAccountId, readingStatusByAccountId, hostKind) ?? [];
  if (!isAsked) return { readLists, isReading: false, readAccountCount: 0, warnings: [] };
  if (!snapshotRefreshPort) {
    return {
      readLists,
      isReading: false,
      readAccountCount,
      warnings: [warningOf('フリマ', 0)].flat(),
    };
  }
  return {
    readLists,
    isReading:
      !setup ||
      accounts.some((one) => isListBeingRead(readingStatusByAccountId, one.platformAccountId)),
    readAccountCount,
    warnings:
      setup && setup.kind !== ServerAnswerKind.DONE
        ? [noticeOfFailedAnswer(setup)]
        : accounts.flatMap(({ platformAccountId, platformCode }) =>
            warningOf(platformNameOf(platformCode, platforms), platformAccountId),
          ),
  };
}

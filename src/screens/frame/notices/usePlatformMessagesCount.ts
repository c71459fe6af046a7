import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  inboxesAfterReading,
  isAnyInboxAwaitingLogin,
} from '#screens/catalogue/trades/messageLines.ts';
import type { MessagesReadMarks } from '#screens/catalogue/trades/readMarks.ts';
import { useRereadOnScreenReturn } from '#screens/navigation/rereads/screenRereads.ts';
import {
  REREADING_AFTER_FAILURE_MILLISECONDS,
  useRepeatedReread,
} from '#screens/navigation/rereads/useRepeatedReread.ts';
import {
  readReportedPlatformLogins,
  useReportedPlatformLogins,
  useRereadOnReportedLoginChange,
} from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { useLatestRecord } from './frameReading.ts';
import {
  isAnyInboxMissing,
  PLATFORM_MESSAGES_COUNT_READING_INTERVAL_MILLISECONDS,
  unreadPlatformMessageCountOf,
} from './platformMessagesCountPolicy.ts';

export type PlatformMessagesCountPorts = {
  /** The screen of the messages shows the same reading. */
  readonly inboxReading: RecordReading<readonly RelayedInbox[]>;
  readonly readMarksPort: {
    readonly readReadMarks: () => MessagesReadMarks;
    readonly listenForReadMarks: (tell: () => void) => () => void;
  };
  readonly clock: { readonly now: () => Date };
  readonly loggedInAccountPort?: ScreenHost['loginReportedAccountQuestions'];
};

/** Null until the inboxes were read once. */
export function usePlatformMessagesCount(ports: PlatformMessagesCountPorts | null): number | null {
  const inboxReading = ports?.inboxReading ?? null;
  const record = useLatestRecord(inboxReading);
  const reread = useCallback(async () => inboxReading?.reread(), [inboxReading]);
  const { rereadOnce, untilReread } = useOneRereadAtATime(reread);
  useEffect(() => void rereadOnce(), [rereadOnce]);
  const loggedInAccountPort = ports?.loggedInAccountPort;
  const reportedLogins = useReportedPlatformLogins(loggedInAccountPort);
  useRepeatedReread(
    rereadOnce,
    isAnyInboxMissing(record, reportedLogins)
      ? REREADING_AFTER_FAILURE_MILLISECONDS
      : PLATFORM_MESSAGES_COUNT_READING_INTERVAL_MILLISECONDS,
  );
  useRereadOnScreenReturn(rereadOnce);
  // At the start nobody knows yet who is logged in, and the executor may not have been there to ask.
  const rereadForLogin = useCallback(async () => {
    // A reread that is under way may have begun before the login was known.
    await untilReread();
    const inboxes = inboxReading?.latest().record ?? null;
    const logins = readReportedPlatformLogins(loggedInAccountPort);
    if (isAnyInboxMissing(inboxes, logins) || isAnyInboxAwaitingLogin(inboxes ?? [])) {
      await rereadOnce();
    }
  }, [inboxReading, loggedInAccountPort, rereadOnce, untilReread]);
  useRereadOnReportedLoginChange(loggedInAccountPort, rereadForLogin);

  const inboxes = useInboxesWithLastRead(record);
  const readMarks = useReadMarks(ports?.readMarksPort ?? null);
  return useMemo(
    () =>
      ports && inboxes && readMarks
        ? unreadPlatformMessageCountOf(inboxes, readMarks, ports.clock.now())
        : null,
    [ports, inboxes, readMarks],
  );
}

function useReadMarks(
  port: PlatformMessagesCountPorts['readMarksPort'] | null,
): MessagesReadMarks | null {
  const [readMarks, setReadMarks] = useState<MessagesReadMarks | null>(null);
  useEffect(() => {
    const read = () => setReadMarks(port?.readReadMarks() ?? null);
    read();
    return port?.listenForReadMarks(read);
  }, [port]);
  return readMarks;
}

/** Every reading asks all marketplaces, and a return to the window comes as two events. */
function useOneRereadAtATime(reread: () => Promise<void>) {
  const running = useRef<Promise<void> | null>(null);
  const rereadOnce = useCallback(async () => {
    running.current ??= reread().finally(() => {
      running.current = null;
    });
    await running.current;
  }, [reread]);
  const untilReread = useCallback(async () => running.current, []);
  return { rereadOnce, untilReread };
}

/** An account whose inbox could not be read again keeps its count. */
function useInboxesWithLastRead(
  record: readonly RelayedInbox[] | null,
): readonly RelayedInbox[] | null {
  const [counted, setCounted] = useState({ record, inboxes: record });
  if (record === counted.record) return counted.inboxes;
  const inboxes = record && inboxesAfterReading(counted.inboxes ?? [], record);
  setCounted({ record, inboxes });
  return inboxes;
}

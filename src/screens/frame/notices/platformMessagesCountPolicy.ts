import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import {
  listedMessageThreadsOf,
  listedPlatformNoticesOf,
  unreadCountOf,
} from '#screens/catalogue/trades/messageLines.ts';
import type { MessagesReadMarks } from '#screens/catalogue/trades/readMarks.ts';

export const PLATFORM_MESSAGES_COUNT_READING_INTERVAL_MILLISECONDS = 300_000;

/** The inbox of an account that has just been logged in is missing until the server knows of the login. */
export function isAnyInboxMissing(
  inboxes: readonly RelayedInbox[] | null,
  reportedLogins: ReportedPlatformLogins,
): boolean {
  if (!inboxes) return true;
  return [...reportedLogins].some(
    ([code, { accountQuestion, loginStatus, reloginRequest }]) =>
      loginStatus === LoginStatus.LOGGED_IN &&
      !accountQuestion &&
      !reloginRequest &&
      inboxes.every(({ platformCode }) => platformCode !== code),
  );
}

/** Threads and notices, as the screen of the messages lists them. */
export function unreadPlatformMessageCountOf(
  inboxes: readonly RelayedInbox[],
  readMarks: MessagesReadMarks,
  now: Date,
): number {
  return (
    unreadCountOf(listedMessageThreadsOf(inboxes, [], readMarks, now)) +
    unreadCountOf(listedPlatformNoticesOf(inboxes, [], readMarks, now))
  );
}

import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import {
  listedMessageThreadsOf,
  listedPlatformNoticesOf,
  unreadCountOf,
} from '#screens/catalogue/trades/messageLines.ts';
import type { MessagesReadMarks } from '#screens/catalogue/trades/readMarks.ts';

export const PLATFORM_MESSAGES_COUNT_READING_INTERVAL_MILLISECONDS = 300_000;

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

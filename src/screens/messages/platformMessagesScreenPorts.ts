import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { MessagesReadMarks } from '#screens/catalogue/trades/readMarks.ts';
import type { SelvioListingPageProductsServer } from '#screens/server/listingPages/listingPageProductsServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { ExecutorPlatformMessagesScreenPort } from './executorPort/executorPlatformMessagesScreenPort.ts';
import type { TradeReplyPorts } from './reply/tradeReplySending.ts';

/** What the screen of the messages needs from outside. The replies in it outlive the screen. */
export type PlatformMessagesScreenPorts = TradeReplyPorts & {
  readonly messagesPort: Pick<
    ExecutorPlatformMessagesScreenPort,
    'readPlatformInboxPage' | 'readTradeMessageThread' | 'readUntilFinished'
  >;
  /** The newest page of every inbox. The frame counts from it too. */
  readonly inboxReading: RecordReading<readonly RelayedInbox[]>;
  readonly readMarks: ReadMarksMemory;
  /** Absent where the server can't be asked. */
  readonly listingPageProductsPort?: Pick<
    SelvioListingPageProductsServer,
    'readProductsOfListingPages'
  >;
  readonly loginPort?: PlatformLoginPort;
  readonly loggedInAccountPort?: ScreenHost['loginReportedAccountQuestions'];
};

/** Keeps, on this PC, what the seller has read. */
export type ReadMarksMemory = {
  readonly readReadMarks: () => MessagesReadMarks;
  readonly keepReadMarks: (readMarks: MessagesReadMarks) => void;
  /** Gives a function that ends the listening. */
  readonly listenForReadMarks: (tell: () => void) => () => void;
};

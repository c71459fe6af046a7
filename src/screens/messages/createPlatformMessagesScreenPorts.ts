import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { confirmDialog, confirmOptionsOf } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { SelvioListingPageProductsServer } from '#screens/server/listingPages/listingPageProductsServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import { ExecutorPlatformMessagesScreenPort } from './executorPort/executorPlatformMessagesScreenPort.ts';
import { createLocalReadMarks } from './localReadMarks.ts';
import { createLocalReplyMemory } from './localReplyMemory.ts';
import { PLATFORM_MESSAGES_ONLY_ON_PC_NOTICE } from './platformMessagesScreenErrorNumber.ts';
import type { PlatformMessagesScreenPorts } from './platformMessagesScreenPorts.ts';
import { TradeReplySteps } from './reply/tradeReplySteps.ts';

type CreatedPorts = PlatformMessagesScreenPorts | CustomerNotice;

const SENDING_STATE_REREADING_MILLISECONDS = 2000;

const portsByHost = new WeakMap<ScreenHost, CreatedPorts>();

/** Made once for each host: a reply that is being sent outlives the screen, and the frame counts from it. */
export function platformMessagesScreenPortsOf(host: ScreenHost): CreatedPorts {
  const known = portsByHost.get(host);
  if (known) return known;
  const created = createPlatformMessagesScreenPorts(host);
  portsByHost.set(host, created);
  return created;
}

/** Only the application reads the marketplaces. */
export function createPlatformMessagesScreenPorts(host: ScreenHost): CreatedPorts {
  const { executorRequestSending: requestSending } = host;
  if (!requestSending) return PLATFORM_MESSAGES_ONLY_ON_PC_NOTICE;
  const messagesPort = new ExecutorPlatformMessagesScreenPort({
    requestSending,
    sendingStateRereading: {
      waitBeforeRereading: () =>
        new Promise((resolve) => setTimeout(resolve, SENDING_STATE_REREADING_MILLISECONDS)),
    },
  });
  const serverClientCreation = host.createServerClient();
  return {
    messagesPort,
    inboxReading: new RecordReading(async () => {
      const reading = await messagesPort.readPlatformInboxes();
      return reading.isRead
        ? { isRead: true, record: reading.inboxes }
        : { isRead: false, notice: reading.failureNotice };
    }),
    readMarks: createLocalReadMarks(),
    sendingConfirmation: {
      confirmSending: (confirmation) =>
        confirmDialog({ ...confirmOptionsOf(confirmation), tone: 'default' }),
    },
    clock: SYSTEM_CLOCK,
    sendingIds: { issueSendingId: () => crypto.randomUUID() },
    replySteps: new TradeReplySteps(createLocalReplyMemory()),
    ...(serverClientCreation.isCreated && {
      listingPageProductsPort: new SelvioListingPageProductsServer(
        serverClientCreation.serverClient,
      ),
    }),
    ...(host.platformLoginPort && { loginPort: host.platformLoginPort }),
    loggedInAccountPort: host.loginReportedAccountQuestions,
  };
}

export function isPortsNotCreated(ports: CreatedPorts): ports is CustomerNotice {
  return 'errorNumber' in ports;
}

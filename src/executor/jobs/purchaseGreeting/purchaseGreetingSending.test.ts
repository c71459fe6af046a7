import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { type SaleReading, SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { TradeMessageThreadAvailability } from '../shared/platformMessagePolicy.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import { PurchaseGreetingSending } from './purchaseGreetingSending.ts';

const trade = { externalItemId: 'm1', urlId: 'm1', externalVariantId: '', externalSaleId: null };
const networkFailure = {
  isSucceeded: false,
  triage: {
    meaning: PlatformResponseMeaning.NETWORK,
    errorNumber: 'E-PLATFORM-001',
    platformErrorCode: null,
    platformMessage: null,
  },
} as const;

type Greeted = {
  readonly openingSeconds?: number;
  readonly isAnswerLost?: boolean;
  readonly isPortAbsent?: boolean;
  readonly sale?: SaleReading | null;
};

const { NOT_SOLD, SOLD, UNDETERMINED } = SaleReadingKind;
const SOLD_READING = { kind: SOLD, externalSaleId: null, isTradeCancelled: false } as const;

/** One trade on a marketplace whose form opens in `openingSeconds`; each greeting has a lease of 60 s. */
function newGreeting({
  openingSeconds = 1,
  isAnswerLost = false,
  isPortAbsent = false,
  sale = SOLD_READING,
}: Greeted = {}) {
  let now = 0;
  let isServerReached = true;
  const thread: string[] = [];
  const outcomes: string[] = [];
  const failures: string[] = [];
  const adapter: Partial<PlatformAdapter> = {
    saleConfirmationLookup: {
      lookUpSale: async () =>
        sale
          ? { isRead: true, saleReading: sale }
          : { isRead: false, triage: networkFailure.triage },
    },
    tradeMessage: isPortAbsent
      ? null
      : {
          formOpeningTimeoutMilliseconds: 20_000,
          sendingTimeoutMilliseconds: 20_000,
          openTradeMessageForm: async () => {
            now += openingSeconds * 1000;
            return { isSucceeded: true, succeededValue: { trade, formFieldTexts: {} } };
          },
          sendTradeMessage: async (_form, body) => {
            thread.push(body);
            return isAnswerLost
              ? networkFailure
              : { isSucceeded: true, succeededValue: { externalMessageId: null } };
          },
        },
    tradeMessageThreadReading: {
      hasProductPhotoInThread: false,
      readTradeMessageThread: async () => ({
        isSucceeded: true,
        succeededValue: {
          availability: TradeMessageThreadAvailability.SHOWN,
          messages: thread.map((body) => ({
            externalMessageId: body,
            body: body.replace('\n', '\r\n'),
            sentAt: new Date(now),
            isSentBySeller: true,
            senderName: null,
          })),
          platformNoticeText: null,
          productPhotoUrl: null,
          partnerName: null,
          productName: null,
          soldPrice: null,
        },
      }),
    },
  };
  const sending = new PurchaseGreetingSending({
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => ['1'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    claimRefusals: { reportTaskClaimRefused: () => {} },
    clock: new PcClock({ clock: () => now, uptime: () => now }),
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(String(failure)) },
    loginEvidence: { reportLoginEvidence: () => {} },
    operatingDeviceTakeover: { readTakeoverTime: async () => null },
    perhapsDoneTasks: new PerhapsDoneTasks(new LocalStorageDeviceStorage(newMemoryStorage())),
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]),
    platformOperationUnits: { openOperationUnit: () => {}, closeOperationUnit: () => {} },
    purchaseGreetingTaskServer: {
      claimPurchaseGreetingTask: async () => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimedTasks: [
          {
            tradeToMessage: trade,
            purchaseGreeting: 'Thank you!\nBye',
            claimedTask: {
              taskKind: TaskKind.PURCHASE_GREETING_TASK,
              taskId: '7',
              platformAccountId: '1',
              claimId: 'claim',
              leaseDurationSeconds: 60,
              leaseRequestSentAt: new Date(now),
              hasCalledPlatform: false,
              isLeaseRenewalRefused: false,
            },
          },
        ],
      }),
      reportPurchaseGreetingResult: async (_claimed, outcome) => {
        outcomes.push(outcome);
        return { isDelivered: isServerReached };
      },
    },
    sessionAccounts: { sellerExternalAccountIdOf: () => 'seller' },
  });
  return {
    failures,
    outcomes,
    thread,
    run: () => sending.sendPurchaseGreetingOf({ platformAccountId: '1' }),
    loseServer: () => {
      isServerReached = false;
    },
  };
}

test('a greeting whose report got lost is found in the thread, not sent twice', async () => {
  const greeting = newGreeting({ isAnswerLost: true });
  greeting.loseServer();
  await greeting.run();
  await greeting.run();
  expect(greeting.outcomes).toEqual(['SENT', 'SENT']);
  expect(greeting.thread).toHaveLength(1);
});

test.each([
  { openingSeconds: 40, outcome: 'SENT' },
  { openingSeconds: 41, outcome: 'NOT_SENT' },
])('after $openingSeconds s of a lease of 60 s a greeting is $outcome', async (wanted) => {
  const { outcomes, run, thread } = newGreeting(wanted);
  await run();
  expect(outcomes).toEqual([wanted.outcome]);
  expect(thread).toHaveLength(wanted.outcome === 'SENT' ? 1 : 0);
});

test.each<[SaleReading | null, number]>([
  [{ ...SOLD_READING, isTradeCancelled: true }, 0],
  [{ kind: NOT_SOLD, isListingOpen: false }, 0],
  [{ kind: UNDETERMINED }, 1],
  [null, 1],
])(
  'a buyer is greeted only while the trade goes on, as far as it can be seen: %o',
  async (sale, count) => {
    const { outcomes, run, thread } = newGreeting({ sale });
    await run();
    expect(thread).toHaveLength(count);
    expect(outcomes).toEqual([count === 1 ? 'SENT' : 'NOT_SENT']);
  },
);

test('a marketplace without trade messages is told to the developers', async () => {
  const { failures, outcomes, run } = newGreeting({ isPortAbsent: true });
  await run();
  expect(outcomes).toEqual(['NOT_SENT']);
  expect(failures).toEqual([expect.stringContaining('E-GREETING-001')]);
});

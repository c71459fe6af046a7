import { Navigate, useLocation } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { type ReadingAnswer, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  routeStateWithTradeFromSale,
  SoldSaleTradeState,
  type TradeFromSale,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { PlatformMessagesScreenPage } from './PlatformMessagesScreenPage.tsx';
import type { PlatformMessagesScreenPorts } from './platformMessagesScreenPorts.ts';
import {
  SAMPLE_MESSAGES,
  SAMPLE_NOW,
  sampleArrival,
  sampleInbox,
  sampleMessagesPorts,
  sampleNotice,
} from './sampleMessages.ts';

const CAMERA = sampleArrival('camera', { itemName: 'カメラ' });
const COAT = sampleArrival('coat', { itemName: 'コート', arrivedAt: '2026-03-06T02:00:00.000Z' });

const line = (name: string) => page.getByRole('button', { name: new RegExp(name) });
const reply = () => page.getByRole('textbox', { name: '返すメッセージ' });
const tab = (name: string) => page.getByRole('tab', { name: new RegExp(name) });

test('a reply being written outlives other threads, a failed reading, the end of its trade and the screen', async () => {
  await page.viewport(1280, 800);
  let inboxes = [inboxWith(CAMERA, COAT)];
  const inboxReading = new RecordReading(async () => ({ isRead: true, record: inboxes }));
  const ports = sampleMessagesPorts([], { inboxReading });
  const drawAnew = draw(<Screen ports={ports} />);
  await line('カメラ').click();
  await reply().fill('明日');
  await line('コート').click();
  await expect.element(reply()).toHaveValue('');
  await line('カメラ').click();
  await expect.element(reply()).toHaveValue('明日');

  inboxes = [sampleInbox(1, 'MERCARI', null)];
  await inboxReading.reread();
  await expect.element(page.getByText('フリマにログインしてください')).toBeVisible();
  await expect.element(line('コート')).toBeVisible();
  inboxes = [inboxWith({ ...CAMERA, isTradeEnded: true }, COAT)];
  await inboxReading.reread();
  await expect.element(line('カメラ')).not.toBeInTheDocument();
  await expect.element(reply()).toHaveValue('明日');

  drawAnew(null);
  inboxes = [inboxWith(CAMERA)];
  drawAnew(<Screen ports={ports} />);
  await line('カメラ').click();
  await expect.element(reply()).toHaveValue('明日');
});

test('what was opened is read, and stays among the unread ones while it is opened', async () => {
  await page.viewport(1280, 800);
  const inbox = sampleInbox(1, 'MERCARI', {
    tradeMessageArrivals: [CAMERA, COAT],
    platformNotices: [sampleNotice('n1')],
  });
  const ports = sampleMessagesPorts([inbox]);
  draw(<Screen ports={ports} />);
  await expect.element(tab('取引メッセージ')).toHaveTextContent('取引メッセージ2');
  await page.getByRole('button', { name: '絞り込み' }).click();
  await page.getByRole('switch', { name: '未読のみ' }).click();
  await page.getByRole('button', { name: '2 件を見る' }).click();
  await line('カメラ').click();
  await expect.element(tab('取引メッセージ')).toHaveTextContent('取引メッセージ1');
  await line('コート').click();
  await expect.element(line('カメラ')).not.toBeInTheDocument();
  await tab('お知らせ').click();
  await page.getByRole('button', { name: 'すべて読んだことにする' }).click();
  await expect.element(tab('お知らせ')).toHaveTextContent('フリマからのお知らせ0');
  expect(ports.readMarks.readReadMarks()).toEqual({
    allReadAtByTab: { PLATFORM_NOTICES: '2026-03-06T09:00:00.000Z' },
    openedArrivalIds: ['arrival-camera', 'arrival-coat'],
    answeredAtByLine: {},
  });
});

test('what came before everything was marked as read is news all the same, if no list held it', async () => {
  await page.viewport(1280, 800);
  let inboxes = [inboxWith(COAT), sampleInbox(2, 'RAKUMA', null)];
  const inboxReading = new RecordReading(async () => ({ isRead: true, record: inboxes }));
  draw(<Screen ports={sampleMessagesPorts([], { inboxReading })} />);
  const earlier = sampleArrival('dish', { arrivedAt: '2026-03-05T02:00:00.000Z' });
  for (const appeared of [
    [inboxWith(COAT), sampleInbox(2, 'RAKUMA', { tradeMessageArrivals: [earlier] })],
    [inboxWith(CAMERA, COAT), sampleInbox(2, 'RAKUMA', { tradeMessageArrivals: [earlier] })],
  ]) {
    await expect.element(line('コート')).toBeVisible();
    await page.getByRole('button', { name: 'すべて読んだことにする' }).click();
    inboxes = appeared;
    await inboxReading.reread();
    await expect.element(tab('取引メッセージ')).toHaveTextContent('取引メッセージ1');
  }
});

test("the seller's own reply is no news, though the marketplace lists it as such", async () => {
  await page.viewport(1280, 800);
  let inboxes = [inboxWith(CAMERA, COAT)];
  const inboxReading = new RecordReading(async () => ({ isRead: true, record: inboxes }));
  draw(<Screen ports={sampleMessagesPorts([], { inboxReading })} />);
  await line('カメラ').click();
  await reply().fill('明日です。');
  await page.getByRole('button', { name: '送る' }).click();
  await expect.element(page.getByRole('listitem').getByText('明日です。')).toBeVisible();
  await line('コート').click();
  await expectOnlyAnswerAsNews((arrival) => {
    inboxes = [inboxWith({ ...CAMERA, ...arrival }, COAT)];
    return inboxReading.reread();
  });
});

test('an own reply is no news either where the seller has gone on to the next buyer before it was sent', async () => {
  await expectOnlyAnswerAsNews(await replyAndGoOn([]));
});

test('what the buyer wrote before that reply is news, though the marketplace lists the reply alone', async () => {
  const showArrival = await replyAndGoOn(SAMPLE_MESSAGES.slice(-1));
  await showArrival({ externalArrivalId: 'own', arrivedAt: SAMPLE_NOW.toISOString() });
  await expect.element(tab('取引メッセージ')).toHaveTextContent('取引メッセージ1');
});

/** Gives what lists another arrival in the thread. */
async function replyAndGoOn(writtenMeanwhile: typeof SAMPLE_MESSAGES) {
  await page.viewport(1280, 800);
  let inboxes = [inboxWith(CAMERA, COAT)];
  const inboxReading = new RecordReading(async () => ({ isRead: true, record: inboxes }));
  const ports = sampleMessagesPorts([], { inboxReading });
  const isGone = Promise.withResolvers<void>();
  const { readTradeMessageThread, sendTradeMessage } = ports.messagesPort;
  let laterMessages: typeof SAMPLE_MESSAGES = [];
  const messagesPort: typeof ports.messagesPort = {
    ...ports.messagesPort,
    readTradeMessageThread: async (...thread) => {
      const answer = await readTradeMessageThread(...thread);
      return answer.isRead && answer.availability === TradeMessageThreadAvailability.SHOWN
        ? { ...answer, messages: [...answer.messages, ...laterMessages] }
        : answer;
    },
    sendTradeMessage: async (...message) => {
      await isGone.promise;
      return sendTradeMessage(...message);
    },
  };
  draw(<Screen ports={{ ...ports, messagesPort }} />);
  await line('カメラ').click();
  await reply().fill('明日です。');
  await page.getByRole('button', { name: '送る' }).click();
  await line('コート').click();
  laterMessages = writtenMeanwhile;
  isGone.resolve();
  await expect.poll(() => ports.replySteps.readProgress().endedCountsByLine.size).toBe(1);
  return (arrival: Partial<typeof CAMERA>) => {
    inboxes = [inboxWith({ ...CAMERA, ...arrival }, COAT)];
    return inboxReading.reread();
  };
}

/** The marketplace lists the seller's reply as the newest of its thread, then the buyer's answer. */
async function expectOnlyAnswerAsNews(
  showArrival: (arrival: Partial<typeof CAMERA>) => Promise<unknown>,
): Promise<void> {
  const arrivalText = '発送をお願いします';
  const arrivedAt = SAMPLE_NOW.toISOString();
  await showArrival({ externalArrivalId: 'own', arrivalText, arrivedAt });
  await expect.element(page.getByText(arrivalText)).toBeVisible();
  await expect.element(tab('取引メッセージ')).toHaveTextContent('取引メッセージ0');
  await showArrival({ externalArrivalId: 'answer', arrivedAt: '2026-03-07T03:00:01.000Z' });
  await expect.element(tab('取引メッセージ')).toHaveTextContent('取引メッセージ1');
}

test('messages that could not be read are read when the seller opens their line again', async () => {
  await page.viewport(1280, 800);
  const ports = sampleMessagesPorts([inboxWith(CAMERA)]);
  const readTradeMessageThread = vi
    .fn(ports.messagesPort.readTradeMessageThread)
    .mockResolvedValueOnce({
      isRead: false,
      failureNotice: { text: '取引を開き直してください。', errorNumber: 'E-1' },
    });
  const messagesPort = { ...ports.messagesPort, readTradeMessageThread };
  draw(<Screen ports={{ ...ports, messagesPort }} />);
  await line('カメラ').click();
  await expect.element(page.getByText(/開き直して/)).toBeVisible();
  await line('カメラ').click();
  await expect.element(page.getByText(/開き直して/)).not.toBeInTheDocument();
  await line('カメラ').click();
  expect(readTradeMessageThread).toHaveBeenCalledTimes(2);
});

test('a thread is called empty no more once the seller has written its first message', async () => {
  await page.viewport(1280, 800);
  const ports = sampleMessagesPorts([inboxWith(CAMERA)]);
  const sample = await ports.messagesPort.readTradeMessageThread(1, CAMERA.threadTarget, '');
  if (!sample.isRead) throw new Error('The sample thread can be read.');
  const readTradeMessageThread = vi
    .fn(ports.messagesPort.readTradeMessageThread)
    .mockResolvedValueOnce({ ...sample, messages: [] })
    .mockReturnValue(new Promise(() => {}));
  const messagesPort = { ...ports.messagesPort, readTradeMessageThread };
  draw(<Screen ports={{ ...ports, messagesPort }} />);
  await line('カメラ').click();
  await expect.element(page.getByText('まだメッセージはありません')).toBeVisible();
  await reply().fill('明日です。');
  await page.getByRole('button', { name: '送る' }).click();
  await expect.element(page.getByText('まだメッセージはありません')).not.toBeInTheDocument();
});

test('a reply whose answer got lost has arrived once the thread shows it', async () => {
  await page.viewport(1280, 800);
  const ports = sampleMessagesPorts([inboxWith(CAMERA)]);
  const { readTradeMessageThread, sendTradeMessage } = ports.messagesPort;
  let shownThread: ReturnType<typeof readTradeMessageThread> | null = null;
  const messagesPort: typeof ports.messagesPort = {
    ...ports.messagesPort,
    readTradeMessageThread: (...thread) => shownThread ?? readTradeMessageThread(...thread),
    sendTradeMessage: async (...reply) => {
      await sendTradeMessage(...reply);
      throw new Error('the answer got lost');
    },
  };
  draw(<Screen ports={{ ...ports, messagesPort }} />);
  shownThread = ports.messagesPort.readTradeMessageThread(1, CAMERA.threadTarget, 'メルカリ');
  await line('カメラ').click();
  await reply().fill('明日です。');
  await page.getByRole('button', { name: '送る' }).click();
  await expect.element(page.getByText(/^送信できたか確認できませんでした/)).toBeVisible();
  await expect.element(reply()).toHaveValue('明日です。');
  shownThread = null;
  await page.getByRole('button', { name: '再読み込み' }).click();
  await expect.element(page.getByRole('listitem').getByText('明日です。')).toBeVisible();
  await expect.element(page.getByText(/^送信できたか確認できませんでした/)).not.toBeInTheDocument();
  await expect.element(reply()).toHaveValue('');
});

test('who opens the messages before the executor has started sees them once it has', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await page.viewport(1280, 800);
  const notice = { text: 'メッセージを読み込めませんでした。', errorNumber: 'E-ASSEMBLY-101' };
  const readInboxes = vi
    .fn<() => Promise<ReadingAnswer<readonly RelayedInbox[]>>>()
    .mockResolvedValueOnce({ isRead: false, notice })
    .mockResolvedValue({ isRead: true, record: [inboxWith(CAMERA)] });
  draw(
    <Screen ports={sampleMessagesPorts([], { inboxReading: new RecordReading(readInboxes) })} />,
  );
  await expect.element(page.getByText(/E-ASSEMBLY-101/)).toBeVisible();
  await vi.waitUntil(() => vi.getTimerCount() > 0);
  vi.advanceTimersByTime(5000);
  await expect.element(line('カメラ')).toBeVisible();
  await expect.element(page.getByText(/E-ASSEMBLY-101/)).not.toBeInTheDocument();
});

test('pages read further stay when the frame reads the inboxes, and go when the seller does', async () => {
  await page.viewport(1280, 800);
  const firstPage = sampleInbox(1, 'MERCARI', {
    tradeMessageArrivals: [CAMERA],
    nextPagePosition: 'p2',
  });
  const newMessage = sampleArrival('mug', { itemName: 'マグカップ' });
  const ports = sampleMessagesPorts([firstPage]);
  let inboxes = [firstPage];
  const inboxReading = new RecordReading(async () => ({ isRead: true, record: inboxes }));
  const readPlatformInboxPage = vi.fn(async () => ({
    isRead: true as const,
    inboxPage: inboxWith(COAT),
  }));
  const messagesPort = { ...ports.messagesPort, readPlatformInboxPage };
  draw(<Screen ports={{ ...ports, inboxReading, messagesPort }} />);
  await page.getByRole('button', { name: 'さらに読み込む' }).click();
  await expect
    .element(page.getByRole('status', { name: 'さらに読み込んだ結果' }))
    .toHaveTextContent('1 件のメッセージを読み込みました。');
  expect(readPlatformInboxPage).toHaveBeenCalledExactlyOnceWith(1, 'p2');

  inboxes = [
    sampleInbox(1, 'MERCARI', {
      tradeMessageArrivals: [newMessage, CAMERA],
      nextPagePosition: 'p2',
    }),
  ];
  await inboxReading.reread();
  await expect.element(line('マグカップ')).toBeVisible();
  await expect.element(line('コート')).toBeVisible();
  await page.getByRole('button', { name: '再読み込み' }).click();
  await expect.element(line('コート')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'さらに読み込む' })).toBeVisible();
});

test('a trade opened from a sale is read once the inboxes are, and becomes the line that lists it', async () => {
  await page.viewport(1280, 800);
  const answered = Promise.withResolvers<{ isRead: true; record: readonly RelayedInbox[] }>();
  const ports = sampleMessagesPorts([], {
    inboxReading: new RecordReading(() => answered.promise),
  });
  const readTradeMessageThread = vi.fn(ports.messagesPort.readTradeMessageThread);
  const messagesPort = { ...ports.messagesPort, readTradeMessageThread };
  draw(<ScreenOfSale ports={{ ...ports, messagesPort }} />);
  await expect.element(page.getByRole('heading', { name: '売上のカメラ' })).toBeVisible();
  expect(readTradeMessageThread).not.toHaveBeenCalled();
  answered.resolve({ isRead: true, record: [inboxWith(CAMERA, COAT)] });
  await expect.element(page.getByRole('heading', { name: 'カメラ', exact: true })).toBeVisible();
  await expect.element(page.getByRole('list', { name: 'この取引のメッセージ' })).toBeVisible();
  expect(readTradeMessageThread).toHaveBeenCalledOnce();
  expect(ports.readMarks.readReadMarks().openedArrivalIds).toEqual(['arrival-camera']);
});

function Screen({ ports }: { readonly ports: PlatformMessagesScreenPorts }) {
  return (
    <div className="@container/screen flex h-screen flex-col">
      <PlatformMessagesScreenPage ports={ports} />
    </div>
  );
}

const TRADE_FROM_SALE: TradeFromSale = {
  platformAccountId: 1,
  platformCode: 'MERCARI',
  itemName: '売上のカメラ',
  trade: { externalItemId: 'camera', urlId: 'u', externalVariantId: 'v', externalSaleId: 's' },
  canReply: true,
  productId: 5,
  soldTrade: {
    soldPrice: 12_800,
    soldAt: '2026-03-06T00:00:00.000Z',
    tradeState: SoldSaleTradeState.IN_PROGRESS,
    saleId: 7,
  },
};

function ScreenOfSale({ ports }: { readonly ports: PlatformMessagesScreenPorts }) {
  return useLocation().state ? (
    <Screen ports={ports} />
  ) : (
    <Navigate to="/screens/messages" state={routeStateWithTradeFromSale(TRADE_FROM_SALE)} />
  );
}

function inboxWith(...tradeMessageArrivals: ReturnType<typeof sampleArrival>[]): RelayedInbox {
  return sampleInbox(1, 'MERCARI', { tradeMessageArrivals });
}

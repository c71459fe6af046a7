import type { ReactNode } from 'react';
import { Link, useLocation } from 'react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import {
  UnsavedWorkProvider,
  useReportUnsavedWork,
} from '#screens/navigation/leaving/unsavedWork.tsx';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { UNCONNECTED_SELVIO_APP_SCREEN_HOST } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import { createServerMaintenanceStore } from '#screens/session/serverMaintenanceStore.ts';
import { type NotificationCountPorts, useFrameCountReading } from './frameCountReading.ts';
import {
  FrameNoticeStackProvider,
  FrameStackedNoticeLine,
  useFrameNoticeStacking,
} from './frameNoticeStack.tsx';
import { FrameNoticePriority } from './frameNoticeStacking.ts';
import { usePersistentJobFailureNotice } from './jobNotices.ts';
import { PlatformChangeBand } from './PlatformChangeBand.tsx';
import { ServerMaintenanceNotice, useFrameMaintenanceShowing } from './ServerMaintenanceNotice.tsx';
import { useDesktopNotices } from './useDesktopNotices.ts';

const DONE = ServerAnswerKind.DONE as const;
const { NOT_REACHED } = ServerAnswerKind;
const status = page.getByRole('status');

beforeEach(async () => {
  await page.viewport(1023, 700);
});

test('a narrow frame gathers its notices, the main PC first', async () => {
  const openDetail = vi.fn();
  const readPlatformChangeSuspicions = async () => ({
    kind: DONE,
    doneBody: { platformChangeSuspicions: [{ platformCode: 'RAKUMA', platformName: 'ラクマ' }] },
  });
  draw(
    <FrameNoticeStackProvider>
      <FrameStackedNoticeLine />
      <PlatformChangeBand ports={{ serverPort: { readPlatformChangeSuspicions } }} />
      <MainPcBand onOpen={openDetail} />
    </FrameNoticeStackProvider>,
  );
  const stacked = page.getByRole('button', { name: /全部見る$/ });
  await expect.element(stacked).toMatchTextContent(/^メイン PC が止まっています（ほか 1 件）/);
  await stacked.click();
  const window = page.getByRole('dialog', { name: '枠のお知らせ' });
  await expect.element(window.getByText(/^ラクマ側の変更で/)).toBeVisible();
  await window.getByRole('button', { name: /^メイン PC が止まっています/ }).click();
  expect(openDetail).toHaveBeenCalledOnce();

  await page.viewport(1024, 700);
  await expect.element(stacked).not.toBeInTheDocument();
  await expect.element(page.getByText('お客様の設定の問題ではありません。')).toBeVisible();
});

test('only what waits is counted, again on another screen and at a return, and a failure keeps it', async () => {
  window.focus();
  const readNotifications = vi.fn<NotificationCountPorts['serverPort']['readNotifications']>();
  readNotifications.mockResolvedValueOnce({
    kind: DONE,
    doneBody: {
      notifications: [SALE, { ...SALE, isInformational: true }],
      totalCount: 4,
      saleAttentionCount: 2,
    },
  });
  readNotifications.mockResolvedValue({ kind: NOT_REACHED });
  const ports = countPortsWith(readNotifications);
  draw(<Counts ports={ports} />);
  await expect.element(status).toHaveTextContent('1 2');
  await page.getByRole('link', { name: '/screens/listing/1' }).click();
  await page.getByRole('link', { name: '/screens/listing/2' }).click();
  expect(readNotifications).toHaveBeenCalledTimes(2);
  await expect.element(status).toHaveTextContent('1 2');
  dispatchEvent(new Event('focus'));
  expect(readNotifications).toHaveBeenCalledTimes(3);
});

test('a new sale is told by the system also when it could not be read at once', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const sold = { ...SALE, notificationId: 2, product: { ...PRODUCT, productId: 7 } };
  const readNotifications = vi.fn<NotificationCountPorts['serverPort']['readNotifications']>();
  const answerWith = (notifications: readonly (typeof sold)[]) =>
    ({ kind: DONE, doneBody: { notifications, totalCount: 1, saleAttentionCount: 0 } }) as const;
  readNotifications.mockResolvedValueOnce(answerWith([]));
  readNotifications.mockResolvedValueOnce({ kind: NOT_REACHED });
  readNotifications.mockResolvedValue(answerWith([sold]));
  const ports = countPortsWith(readNotifications);
  let open = (_destination: unknown) => {};
  const desktopNoticePort = {
    showDesktopNotice: vi.fn(),
    onDesktopNoticeOpened: (listener: typeof open) => {
      open = listener;
      return () => {};
    },
  };
  draw(<DesktopNotices countPorts={ports} desktopNoticePort={desktopNoticePort} />);
  await vi.waitUntil(() => readNotifications.mock.results.length === 1);
  ports.trigger();
  await vi.waitUntil(() => readNotifications.mock.results.length === 2);
  await vi.advanceTimersByTimeAsync(30_000);
  await vi.waitUntil(() => desktopNoticePort.showDesktopNotice.mock.calls.length > 0);
  open(desktopNoticePort.showDesktopNotice.mock.lastCall?.[0].destination);
  await expect.element(status).toHaveTextContent('/screens/listing/7');
});

test('after the maintenance the screen begins anew, unless work in it would be lost', async () => {
  const serverMaintenance = createServerMaintenanceStore();
  const ask = vi.fn(async () => true);
  const accounts = new SavingAccounts();
  const drawWith = (hasUnsavedWork: boolean) => (
    <Host host={{ serverMaintenance }}>
      <SavingAccountsProvider value={accounts}>
        <UnsavedWorkProvider ask={ask}>
          <MaintainedFrame hasUnsavedWork={hasUnsavedWork} />
        </UnsavedWorkProvider>
      </SavingAccountsProvider>
    </Host>
  );
  const drawAnew = draw(drawWith(false));
  const notice = page.getByRole('alert');
  // Where the seller asks for help, the maintenance passes unseen.
  await page.getByRole('link', { name: '/screens/contact' }).click();
  serverMaintenance.reportUnderMaintenance();
  serverMaintenance.reportAnsweredOutsideMaintenance();
  await page.getByRole('link', { name: '/screens/products' }).click();
  const passMaintenance = async () => {
    serverMaintenance.reportUnderMaintenance();
    await expect.element(notice).toMatchTextContent(/ただいまメンテナンス中です。/);
    serverMaintenance.reportAnsweredOutsideMaintenance();
    await expect.element(notice).not.toBeInTheDocument();
  };
  await passMaintenance();
  await expect.element(status).toHaveTextContent('1');
  drawAnew(drawWith(true));
  await passMaintenance();
  await expect.element(status).toHaveTextContent('1');

  serverMaintenance.reportUnderMaintenance();
  await page.getByRole('button', { name: '再読み込み' }).click();
  await expect.element(status).toHaveTextContent('2');
  expect(ask).toHaveBeenCalledOnce();
  expect(serverMaintenance.isUnderMaintenance()).toBe(false);

  // Half of a price is typed. If the screen began anew, the field would go, and save it.
  const { account } = accounts.recordOf('product:7', () => ({ kept: null, tellUnsaved: () => {} }));
  account.addOpenField('price', () => {});
  account.fieldOf<number>('price').enterText('300', '3000');
  serverMaintenance.reportUnderMaintenance();
  await page.getByRole('button', { name: '再読み込み' }).click();
  await expect.element(notice).not.toBeInTheDocument();
  await expect.element(status).toHaveTextContent('2');
});

test('a failure of the work in the background is told until its reports end', async () => {
  let report = (_failure: unknown) => {};
  const source = {
    onPersistentJobFailure: (listener: typeof report) => {
      report = listener;
      return () => {};
    },
  };
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const drawAnew = draw(<JobNotice source={source} />);
  const shownAfter = (milliseconds: number, ...reports: readonly unknown[]) => {
    for (const failure of reports) report(failure);
    vi.advanceTimersByTime(milliseconds);
    drawAnew(<JobNotice source={source} />);
    return status.element().textContent;
  };
  expect(shownAfter(59_000, { errorNumber: 'E-JOB-1' })).toBe('E-JOB-1');
  expect(shownAfter(59_000, { errorNumber: 'E-JOB-2' }, { errorNumber: 'E-JOB-3x' })).toBe(
    'E-JOB-2',
  );
  expect(shownAfter(1000)).toBe('');
  expect(shownAfter(0, { errorNumber: 'E-JOB-1' }, null)).toBe('');
});

const PRODUCT = { productId: 1, productName: 'コート', coverImageUrl: null };
const SALE = {
  notificationId: 1,
  notificationKind: null,
  isInformational: false,
  title: '売れました',
  bodyTexts: [],
  createdAt: new Date(),
  product: null,
  platform: null,
  platformAccountId: null,
  answerSubject: null,
  saleId: null,
  soldNotice: null,
  unsellableBundle: null,
  bulkFailureRetries: [],
};

function countPortsWith(
  readNotifications: NotificationCountPorts['serverPort']['readNotifications'],
): NotificationCountPorts & { readonly trigger: () => void } {
  const listeners = new Set<() => void>();
  return {
    serverPort: { readNotifications },
    rereadTriggers: {
      listenForRereadTrigger: (_kind, reread) => {
        listeners.add(reread);
        return () => void listeners.delete(reread);
      },
      reportRereadNotFinished: () => {},
    },
    trigger: () => {
      for (const reread of listeners) reread();
    },
  };
}

function MainPcBand({ onOpen }: { readonly onOpen: () => void }) {
  useFrameNoticeStacking(
    {
      priority: FrameNoticePriority.MAIN_PC_STOPPED,
      tone: NoticeBandTone.ATTENTION,
      text: 'メイン PC が止まっています',
      alwaysShownSupplement: 'この間に売れても、ほかのフリマは取り下げられません。',
    },
    onOpen,
  );
  return null;
}

function DesktopNotices(inputs: Parameters<typeof useDesktopNotices>[0]) {
  useDesktopNotices(inputs);
  return <output>{useLocation().pathname}</output>;
}

function JobNotice({ source }: { readonly source: ScreenHost['persistentJobFailures'] }) {
  return <output>{usePersistentJobFailureNotice(source)?.errorNumber}</output>;
}

function Counts({ ports }: { readonly ports: NotificationCountPorts }) {
  const { frameCounts } = useFrameCountReading(ports);
  return (
    <>
      <output>
        {frameCounts.unresolvedNotificationCount} {frameCounts.saleAttentionCount}
      </output>
      <Link to="/screens/listing/1">/screens/listing/1</Link>
      <Link to="/screens/listing/2">/screens/listing/2</Link>
    </>
  );
}

function MaintainedFrame({ hasUnsavedWork }: { readonly hasUnsavedWork: boolean }) {
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, hasUnsavedWork);
  const { isNoticeShown, rereadScreen, screenGeneration } = useFrameMaintenanceShowing();
  return (
    <>
      {isNoticeShown && <ServerMaintenanceNotice onReread={rereadScreen} />}
      <output>{screenGeneration}</output>
      <Link to="/screens/products">/screens/products</Link>
      <Link to="/screens/contact">/screens/contact</Link>
    </>
  );
}

function Host({
  host,
  children,
}: {
  readonly host: Partial<ScreenHost>;
  readonly children: ReactNode;
}) {
  return (
    <ScreenHostProvider screenHost={{ ...UNCONNECTED_SELVIO_APP_SCREEN_HOST, ...host }}>
      {children}
    </ScreenHostProvider>
  );
}

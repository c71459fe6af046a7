import { Route, Routes } from 'react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { RunningBulkOperation } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenBackButton } from '#screens/kit/layouts/ScreenBackButton.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { ScreenBackButtonLook } from '#screens/navigation/screenBackPolicy.ts';
import {
  type ScreenHost,
  UNCONNECTED_SELVIO_APP_SCREEN_HOST,
} from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import { createServerMaintenanceStore } from '#screens/session/serverMaintenanceStore.ts';
import {
  type ServerContractAgreement,
  ServerContractAgreementKind,
} from '#shared/serverClient/serverContractAgreement.ts';
import { SAMPLE_RELISTING } from '../bands/sampleRelisting.ts';
import type { FrameBandsPorts } from '../bands/useFrameBands.ts';
import type { ScreenFramePorts } from '../framePorts/screenFramePorts.ts';
import { ScreenFramePage } from './ScreenFramePage.tsx';

const sideBar = page.getByRole('navigation', { name: '新しい画面' });
const tabs = page.getByRole('navigation', { name: '画面のタブ' });

beforeEach(async () => {
  await page.viewport(1024, 700);
});

test('a server of another contract hides every screen but the one that asks for help', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  let agreement: ServerContractAgreement = {
    kind: ServerContractAgreementKind.NOT_DECLARED,
    errorNumber: 'E-SERVERPORT-104',
  };
  drawFrame({ readServerContractAgreement: async () => agreement });
  await sideBar.getByRole('link', { name: '会計' }).click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SERVERPORT-104/);
  await expect.element(page.getByText('画面の中身')).not.toBeInTheDocument();
  await sideBar.getByRole('link', { name: '問い合わせ' }).click();
  await expect.element(page.getByText('画面の中身')).toBeVisible();

  await sideBar.getByRole('link', { name: '会計' }).click();
  await expect.element(page.getByText('画面の中身')).not.toBeInTheDocument();
  agreement = { kind: ServerContractAgreementKind.AGREED };
  await vi.advanceTimersByTimeAsync(30_000);
  await expect.element(page.getByText('画面の中身')).toBeVisible();
});

test('what a bulk operation could not do is still told after a maintenance', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const serverMaintenance = createServerMaintenanceStore();
  const done = <Body,>(doneBody: Body) => ({ kind: ServerAnswerKind.DONE as const, doneBody });
  const readRunningBulkOperations = vi
    .fn(async () => done<readonly RunningBulkOperation[]>([]))
    .mockResolvedValueOnce(done([SAMPLE_RELISTING]));
  const serverPort = {
    readPlatformOperatingDevice: async () => done(null),
    readRunningBulkOperations,
    readFinishedBulkOperationOutcome: async () => done({ failedItemCount: 2, wasAborted: false }),
    readFinishedItemCounts: async () => done(null),
  } as unknown as FrameBandsPorts['serverPort']; // no button of the bands is pressed
  drawFrame({ serverMaintenance }, <p>画面の中身</p>, {
    frameBands: { serverPort, thisDeviceId: null, clock: { now: () => new Date() } },
  });
  await sideBar.getByRole('link', { name: '会計' }).click();
  await expect.element(page.getByText(/^再出品しています/)).toBeVisible();
  await vi.advanceTimersByTimeAsync(5000);
  const result = page.getByRole('link', { name: /できなかった 2 件を見る/ });
  await expect.element(result).toBeVisible();
  serverMaintenance.reportUnderMaintenance();
  await expect.element(result).not.toBeInTheDocument();
  serverMaintenance.reportAnsweredOutsideMaintenance();
  await expect.element(result).toBeVisible();
});

test('the frame fits the window, and the screen scrolls in it', async () => {
  drawFrame({});
  const screen = page.getByRole('main').element();
  expect(screen.getBoundingClientRect()).toMatchObject({ left: 192, bottom: 700 });
  screen.scrollTo({ top: 500 });
  expect(screen.scrollTop).toBe(500);
  await sideBar.getByRole('link', { name: '売却' }).click();
  await expect.poll(() => screen.scrollTop).toBe(0);
  await expect.element(tabs).not.toBeInTheDocument();

  await page.viewport(1023, 700);
  await expect.element(tabs).toBeVisible();
  await expect.element(sideBar).not.toBeInTheDocument();
});

test('a page in a browser offers nothing that needs the PC', async () => {
  drawFrame({ hostKind: ScreenHostKind.WEB_SCREEN });
  await expect.element(sideBar.getByRole('link', { name: '会計' })).toBeVisible();
  expect(sideBar.getByText('メッセージ').elements()).toEqual([]);
  expect(sideBar.getByText('スマホで開く').elements()).toEqual([]);
  await expect
    .element(sideBar.getByRole('link', { name: '問い合わせ' }))
    .toHaveAttribute('target', '_blank');
});

test('the keyboard goes on in the new screen, and once back at the link that led away', async () => {
  drawFrame(
    {},
    <Routes>
      <Route index element={<LinkConfirmingLeaving to="/detail">明細</LinkConfirmingLeaving>} />
      <Route
        path="*"
        element={<ScreenBackButton parentScreenPath="/" look={ScreenBackButtonLook.HEADING_BAND} />}
      />
    </Routes>,
  );
  const link = page.getByRole('link', { name: '明細' });
  await link.click();
  await expect.element(page.getByRole('main')).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(link).toHaveFocus();
});

function drawFrame(
  host: Partial<ScreenHost>,
  screen = <p className="min-h-[2000px]">画面の中身</p>,
  ports?: Partial<ScreenFramePorts>,
): void {
  draw(
    <ScreenHostProvider screenHost={{ ...UNCONNECTED_SELVIO_APP_SCREEN_HOST, ...host }}>
      <div className="flex h-dvh flex-col">
        <Routes>
          <Route element={<ScreenFramePage ports={ports} />}>
            <Route path="*" element={screen} />
          </Route>
        </Routes>
      </div>
    </ScreenHostProvider>,
  );
}

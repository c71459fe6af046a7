import { Toaster } from 'sonner';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { AccountingScreenQuery } from '#screens/catalogue/accounting/accountingScreenBody.ts';
import { AccountingScreenPage } from './AccountingScreenPage.tsx';
import {
  done,
  EDGE_ACCOUNTING_BODY,
  FAILED_IMPORT_STATUSES,
  NOT_REACHED,
  sampleAccountingPorts,
  TYPICAL_ACCOUNTING_BODY,
} from './sampleAccountingScreen.ts';

type Answer = Awaited<
  ReturnType<ReturnType<typeof sampleAccountingPorts>['serverPort']['readAccountingScreen']>
>;

/** The test answers each reading when it likes. */
function drawWithReadings(changes: Partial<ReturnType<typeof sampleAccountingPorts>> = {}) {
  const readings: { query: AccountingScreenQuery; answer: (answer: Answer) => void }[] = [];
  const ports = { ...sampleAccountingPorts(), ...changes };
  draw(
    <AccountingScreenPage
      ports={{
        ...ports,
        serverPort: {
          ...ports.serverPort,
          readAccountingScreen: (query) =>
            new Promise((answer) => {
              readings.push({ query, answer });
            }),
        },
      }}
    />,
  );
  const answer = async (place: number, body: typeof TYPICAL_ACCOUNTING_BODY | null) => {
    await expect.poll(() => readings.length).toBeGreaterThan(place);
    readings[place]?.answer(body ? await done(body) : NOT_REACHED);
  };
  return { readings, answer };
}

const gross = page.getByRole('button', { name: /^売上 ¥/ });

async function choosePeriod(label: RegExp) {
  await page.getByRole('button', { name: /〜/ }).click();
  await page.getByText(label).click();
  await page.getByRole('button', { name: 'この期間で見る' }).click();
}

test("no figure stands under another period's name", async () => {
  const { answer, readings } = drawWithReadings();
  await answer(0, TYPICAL_ACCOUNTING_BODY);
  await expect.element(gross).toHaveTextContent('売上¥17,6002 件');
  await choosePeriod(/^先月$/);
  await expect.element(page.getByText('読み込み中…', { exact: true })).toBeVisible();
  await expect.element(gross).not.toBeInTheDocument();
  await choosePeriod(/^去年$/);
  await expect.poll(() => readings.at(-1)?.query.periodFrom).toBe('2025-01-01');
  const [total] = TYPICAL_ACCOUNTING_BODY.currencyTotals;
  const lastYear = total ? [{ ...total, grossAmount: 5 }] : [];
  await answer(2, { ...TYPICAL_ACCOUNTING_BODY, currencyTotals: lastYear });
  await answer(1, TYPICAL_ACCOUNTING_BODY);
  await expect.element(gross).toHaveTextContent('売上¥52 件');
});

test('who comes back to the window on another day finds the books of that day', async () => {
  let now = new Date('2026-12-03T03:00:00Z');
  const { importPort } = sampleAccountingPorts();
  const requestSettlementImportNow = vi.fn(async () => {});
  const { answer, readings } = drawWithReadings({
    clock: { now: () => now },
    importPort: { ...importPort, requestSettlementImportNow },
  });
  await answer(0, TYPICAL_ACCOUNTING_BODY);
  await choosePeriod(/^今年$/);
  await answer(1, TYPICAL_ACCOUNTING_BODY);
  await expect.element(gross).toBeVisible();
  window.dispatchEvent(new Event('focus'));
  expect(requestSettlementImportNow).toHaveBeenCalledOnce();
  now = new Date('2026-12-31T03:00:00Z');
  window.dispatchEvent(new Event('focus'));
  await expect.poll(() => readings.at(-1)?.query.periodTo).toBe('2026-12-31');
  await expect.element(page.getByRole('button', { name: /1\/1〜12\/31/ })).toBeVisible();
  expect(requestSettlementImportNow).toHaveBeenCalledTimes(2);
});

test('marketplaces without their names are read again with the rest', async () => {
  const { selectedPlatformsPort } = sampleAccountingPorts();
  const readSelectedPlatformsInSettings = vi
    .fn(selectedPlatformsPort.readSelectedPlatformsInSettings)
    .mockResolvedValueOnce(NOT_REACHED);
  const { answer } = drawWithReadings({
    selectedPlatformsPort: { readSelectedPlatformsInSettings },
  });
  await answer(0, TYPICAL_ACCOUNTING_BODY);
  await page.getByRole('button', { name: '再読み込み' }).click();
  await expect.element(page.getByText(/E-SCREEN-101/)).not.toBeInTheDocument();
});

test('a page that could not be turned leaves the one before it, with its own numbers', async () => {
  const { answer, readings } = drawWithReadings();
  await answer(0, EDGE_ACCOUNTING_BODY);
  await page.getByRole('button', { name: '次へ' }).click();
  await answer(1, null);
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(page.getByText('1〜50 件目 / 全 123 件')).toBeVisible();
  await page.getByRole('button', { name: '再読み込み' }).click();
  await answer(2, EDGE_ACCOUNTING_BODY);
  await expect.element(page.getByText('51〜100 件目 / 全 123 件')).toBeVisible();
  expect(readings.map(({ query }) => query.offset)).toEqual([0, 50, 50]);
});

test('what an import has brought shows by itself', async () => {
  const importing = { kind: 'IMPORTING', orderedDatesLeftCount: null } as const;
  const readSettlementImportStatuses = vi
    .fn()
    .mockResolvedValueOnce({
      historyReadingErrorNumber: null,
      statusesByPlatform: new Map([['RAKUMA', importing]]),
    })
    .mockResolvedValue(FAILED_IMPORT_STATUSES);
  const waiting = Promise.withResolvers<void>();
  const { answer, readings } = drawWithReadings({
    importPort: { requestSettlementImportNow: async () => {}, readSettlementImportStatuses },
    statusRereading: { waitBeforeRereading: () => waiting.promise },
  });
  await answer(0, TYPICAL_ACCOUNTING_BODY);
  await page.getByRole('button', { name: '明細を取り込み中…' }).click();
  await expect.element(page.getByRole('dialog')).toMatchTextContent(/ラクマ取り込み中/);
  expect(readings).toHaveLength(1);
  waiting.resolve();
  await answer(1, TYPICAL_ACCOUNTING_BODY);
  await expect.element(page.getByRole('dialog')).toMatchTextContent(/ラクマに再ログイン/);
  expect(readSettlementImportStatuses).toHaveBeenCalledTimes(2);
});

test('a tax setting that could not be saved is told, also on another screen', async () => {
  const ports = sampleAccountingPorts();
  const saving = Promise.withResolvers<typeof NOT_REACHED>();
  vi.spyOn(ports.bookSettingsPort, 'editSellerTaxSetting').mockReturnValue(saving.promise);
  const drawAnew = draw(<AccountingScreenPage ports={ports} />);
  await page.getByRole('button', { name: /^税の設定/ }).click();
  await page.getByRole('switch', { name: '課税事業者' }).click();
  const closeButtons = page.getByRole('dialog').getByRole('button', { name: '閉じる' });
  await expect.element(closeButtons.last()).toBeDisabled();
  drawAnew(<Toaster />);
  saving.resolve(NOT_REACHED);
  await expect.element(page.getByText('「設定」の変更を保存できませんでした')).toBeVisible();
});

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ImportScreenPorts } from '#screens/import/importScreenPorts.ts';
import {
  done,
  NOT_REACHED,
  SAMPLE_PLATFORMS,
  sampleImportPorts,
} from '#screens/import/sampleImportScreen.ts';
import {
  AwaitingConfirmationKind,
  type AwaitingImportConfirmation,
} from '#screens/server/imports/importRecords.ts';
import { AwaitingConfirmationsSection } from './AwaitingConfirmationsSection.tsx';

const mismatchOf = (importRequestId: number, selvioStock = 3): AwaitingImportConfirmation => ({
  importRequestId,
  targetName: `デニム ${importRequestId}`,
  platformCode: 'MERCARI_SHOPS',
  confirmationKind: AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH,
  linkQuantityMismatches: [
    { variationId: 1, variationName: null, selvioStock, platformQuantity: 5 },
  ],
});

test('imports that wait are asked about one after the other', async () => {
  const answerImportConfirmation = vi
    .fn<ImportScreenPorts['serverPort']['answerImportConfirmation']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockImplementation(() => done({ productId: null }));
  // The server still lists what was answered.
  const ports = sampleImportPorts([], {
    readAwaitingImportConfirmations: vi
      .fn(() => done([mismatchOf(1), mismatchOf(2)]))
      .mockResolvedValueOnce(NOT_REACHED),
    answerImportConfirmation,
  });
  draw(<AwaitingConfirmationsSection ports={ports} platforms={SAMPLE_PLATFORMS} />);
  const send = page.getByRole('button', { name: 'この内容で取り込む' });

  await page.getByRole('button', { name: '再読み込み' }).click();
  await send.click();
  await expect.element(page.getByText(/E-SCREEN-762/)).toBeVisible();
  await page.getByRole('radio', { name: 'メルカリShopsの数量を写す' }).click();
  await send.click();
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  await send.click();
  await expect.element(page.getByText(/^「デニム 2」/)).toBeVisible();
  await expect
    .element(page.getByRole('radio', { name: 'メルカリShopsの数量を写す' }))
    .not.toBeChecked();
  expect(answerImportConfirmation.mock.lastCall).toEqual([
    1,
    { linkQuantityAnswer: 'COPY_PLATFORM_QUANTITY', zeroQuantityAnswers: [] },
    'pc',
    '数量の違う出品をフリマの数量を写して取り込む',
  ]);
});

test('a quantity is not copied over a sale that the seller has not seen', async () => {
  const answerImportConfirmation = vi
    .fn<ImportScreenPorts['serverPort']['answerImportConfirmation']>()
    .mockImplementation(() => done({ productId: null }));
  const readAwaitingImportConfirmations = vi
    .fn<ImportScreenPorts['serverPort']['readAwaitingImportConfirmations']>()
    .mockReturnValueOnce(done([mismatchOf(1)]))
    .mockResolvedValueOnce(NOT_REACHED)
    .mockReturnValue(done([mismatchOf(1, 2)]));
  const ports = sampleImportPorts([], {
    readAwaitingImportConfirmations,
    answerImportConfirmation,
  });
  draw(<AwaitingConfirmationsSection ports={ports} platforms={SAMPLE_PLATFORMS} />);
  await page.getByRole('radio', { name: 'メルカリShopsの数量を写す' }).click();
  const send = page.getByRole('button', { name: 'この内容で取り込む' });
  await send.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await send.click();
  await expect.element(page.getByText(/^在庫が変わりました/)).toBeVisible();
  await expect.element(page.getByText(/の在庫は 2、/)).toBeVisible();
  expect(answerImportConfirmation).not.toHaveBeenCalled();
  await send.click();
  await expect.poll(() => answerImportConfirmation.mock.calls.length).toBe(1);
});

test('a question goes once the server has its answer, though the line went down before it said so', async () => {
  const readAwaitingImportConfirmations = vi
    .fn<ImportScreenPorts['serverPort']['readAwaitingImportConfirmations']>()
    .mockReturnValueOnce(done([mismatchOf(1)]))
    .mockReturnValueOnce(done([mismatchOf(1)]))
    .mockReturnValue(done([]));
  const ports = sampleImportPorts([], {
    readAwaitingImportConfirmations,
    answerImportConfirmation: async () => NOT_REACHED,
  });
  draw(<AwaitingConfirmationsSection ports={ports} platforms={SAMPLE_PLATFORMS} />);
  await page.getByRole('radio', { name: 'メルカリShopsの数量を写す' }).click();
  const send = page.getByRole('button', { name: 'この内容で取り込む' });
  await send.click();
  await expect.element(send).not.toBeInTheDocument();
});

test('who answers otherwise after a lost answer hears that the first one counts', async () => {
  const readAwaitingImportConfirmations = vi
    .fn<ImportScreenPorts['serverPort']['readAwaitingImportConfirmations']>()
    .mockReturnValueOnce(done([mismatchOf(1)]))
    .mockReturnValueOnce(done([mismatchOf(1)]))
    .mockResolvedValueOnce(NOT_REACHED)
    .mockReturnValue(done([]));
  const answerImportConfirmation = vi
    .fn<ImportScreenPorts['serverPort']['answerImportConfirmation']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue({
      kind: ServerAnswerKind.REFUSED,
      refusalReason: 'IMPORT_REQUEST_NOT_AWAITING_CONFIRMATION',
      errorNumber: 'E-IMPORT-503',
    });
  const ports = sampleImportPorts([], {
    readAwaitingImportConfirmations,
    answerImportConfirmation,
  });
  draw(<AwaitingConfirmationsSection ports={ports} platforms={SAMPLE_PLATFORMS} />);
  const send = page.getByRole('button', { name: 'この内容で取り込む' });
  await page.getByRole('radio', { name: 'メルカリShopsの数量を写す' }).click();
  await send.click();
  await expect.element(page.getByText(/E-SCREEN-101/).first()).toBeVisible();
  await page.getByRole('radio', { name: 'Selvio の在庫に合わせる' }).click();
  await send.click();
  await expect.element(page.getByText(/^この確認には、すでに答えています。/)).toBeVisible();
  await expect.element(send).not.toBeInTheDocument();
});

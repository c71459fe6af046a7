import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { QuestionAfterCancellation } from '#screens/catalogue/sales/saleRecords.ts';
import { StockReturnState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import {
  doneOf,
  NOT_REACHED,
  SAMPLE_COMPETING_SALES,
} from '#screens/notifications/sampleNotifications.ts';
import { AnswerSheetOfOpening } from './AnswerSheetOfOpening.tsx';
import {
  type AnswerWindowPorts,
  NotificationAnswerWindowKind,
} from './notificationAnswerOpening.ts';
import type { DoubleSaleAnswerServerPort } from './notificationScreenPorts.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const RESOLVED = {
  ...SAMPLE_COMPETING_SALES,
  isUnresolved: false,
  unresolvedShortage: 0,
  competingSales: SAMPLE_COMPETING_SALES.competingSales.slice(0, 1),
};

function openWindow(
  server: Partial<DoubleSaleAnswerServerPort>,
  ports: Partial<AnswerWindowPorts> = {},
) {
  const readCompetingSales = vi
    .fn<DoubleSaleAnswerServerPort['readCompetingSales']>()
    // When the window opens, and before the answer goes out.
    .mockResolvedValueOnce(doneOf(SAMPLE_COMPETING_SALES))
    .mockResolvedValueOnce(doneOf(SAMPLE_COMPETING_SALES))
    .mockResolvedValue(doneOf(RESOLVED));
  draw(
    <>
      <AnswerSheetOfOpening
        opening={{ kind: NotificationAnswerWindowKind.DOUBLE_SALE_ANSWER, notificationId: 1 }}
        ports={{
          doubleSaleAnswerServerPort: {
            readCompetingSales,
            registerCancelledTradeChoice: async () => NOT_REACHED,
            ...server,
          },
          ...ports,
        }}
        onClosed={() => {}}
      />
      <ConfirmDialogHost />
    </>,
  );
}

async function chooseSecondTrade() {
  await button('この取引をキャンセルした').last().click();
  const confirming = button('キャンセルとして記録する');
  await expect.element(confirming).toHaveAttribute('aria-disabled', 'false');
  await expect.element(page.getByText('送っています…')).not.toBeInTheDocument();
  await confirming.click();
}

test('the trade that the seller cancelled is recorded', async () => {
  const registerCancelledTradeChoice = vi.fn<
    DoubleSaleAnswerServerPort['registerCancelledTradeChoice']
  >(async () =>
    doneOf({
      saleCancellationId: 3,
      stockReturnState: StockReturnState.KEPT,
      returnedQuantity: 0,
      questionToUser: QuestionAfterCancellation.NONE,
    }),
  );
  openWindow({ registerCancelledTradeChoice });
  await chooseSecondTrade();
  await expect.element(page.getByText(/^キャンセルを記録しました。戻った物は/)).toBeVisible();
  expect(registerCancelledTradeChoice.mock.calls).toEqual([[1, 2]]);
  await expect.element(button('閉じる').last()).toBeEnabled();
});

test.each([
  [
    'another window has told the other trade',
    doneOf({ ...RESOLVED, competingSales: SAMPLE_COMPETING_SALES.competingSales.slice(1) }),
    [/選んだ取引は記録していません。$/, 'この二重売却は対応済みです。'],
  ],
  [
    'Selvio has seen the cancellation on the marketplace',
    doneOf(RESOLVED),
    ['キャンセルを記録しました。'],
  ],
  ['nobody knows whether one has', NOT_REACHED, [/E-SCREEN-101/, '再読み込み']],
])('no second trade is recorded when %s', async (_, readBeforeSending, shownTexts) => {
  const registerCancelledTradeChoice = vi.fn(async () => NOT_REACHED);
  const readCompetingSales = vi
    .fn<DoubleSaleAnswerServerPort['readCompetingSales']>()
    .mockResolvedValueOnce(doneOf(SAMPLE_COMPETING_SALES))
    .mockResolvedValue(readBeforeSending);
  openWindow({ readCompetingSales, registerCancelledTradeChoice });
  await chooseSecondTrade();
  for (const text of shownTexts) await expect.element(page.getByText(text)).toBeVisible();
  expect(registerCancelledTradeChoice).not.toHaveBeenCalled();
});

test('an answer that got lost counts as done once the server shows it', async () => {
  openWindow({});
  await chooseSecondTrade();
  await expect.element(page.getByText('キャンセルを記録しました。')).toBeVisible();
});

test('while the server can not be reached, the question stands', async () => {
  const acknowledgeDoubleSale = vi.fn(async () => NOT_REACHED);
  openWindow(
    { readCompetingSales: async () => doneOf(SAMPLE_COMPETING_SALES) },
    { doubleSaleAcknowledgementPort: { acknowledgeDoubleSale } },
  );
  await button('どの取引も有効').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(button('どの取引も有効')).toBeEnabled();
  expect(acknowledgeDoubleSale.mock.calls).toEqual([[1, 1]]);
});

import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { SELLER_ID_STORAGE_NAME } from '#screens/session/selvioLogin/selvioLogin.ts';
import { BulkHistoryScreenPage } from './BulkHistoryScreenPage.tsx';
import type { BulkHistoryScreenPorts } from './createBulkHistoryScreenPorts.ts';
import { BulkOperationDetailScreenPage } from './detail/BulkOperationDetailScreenPage.tsx';
import type { BulkOperationDetailScreenPorts } from './detail/createBulkOperationDetailScreenPorts.ts';
import {
  doneOf,
  NOT_REACHED,
  sampleBulkHistoryPorts,
  sampleBulkOperationDetailPorts,
  sampleBulkOperationOf,
  sampleFailedItemOf,
  sampleItemOf,
} from './sampleBulkHistory.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a stopped operation asks until the server has heard the answer, and again after the next stop', async () => {
  const answerResumeQuestion = vi
    .fn<BulkHistoryScreenPorts['serverPort']['answerResumeQuestion']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(doneOf({ wasAborted: false }));
  const stopped = sampleBulkOperationOf(7, { finishedAt: null, isAwaitingResumeAnswer: true });
  draw(
    <>
      <BulkHistoryScreenPage ports={sampleBulkHistoryPorts([stopped], { answerResumeQuestion })} />
      <ConfirmDialogHost />
    </>,
  );
  await button('中止する').click();
  await button('やめる').click();
  expect(answerResumeQuestion).not.toHaveBeenCalled();

  await button('続きを送る').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await button('続きを送る').click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(button('続きを送る')).toBeEnabled();
  const answer = ['7', 'CONTINUE_SENDING', 'this-pc'];
  expect(answerResumeQuestion.mock.calls.map((call) => call.slice(0, 3))).toEqual([answer, answer]);
});

test('opens on the failures, which are sent again once as previewed, although an answer gets lost', async () => {
  const resendFailedItems = vi
    .fn<BulkOperationDetailScreenPorts['serverPort']['resendFailedItems']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(doneOf({ bulkOperationId: '58', isAlreadyStarted: true }));
  const items = [sampleFailedItemOf(1), sampleFailedItemOf(2), sampleItemOf(3, 'SUCCEEDED')];
  const itemsPlan = {
    items: [1, 2].map((productId) => ({
      productId,
      targetName: `商品 ${productId}`,
      declinedReason: productId === 2 ? BulkTargetDeclineReason.PRODUCT_ON_SALE : null,
      errorNumber: null,
    })),
    productsWaitingInOtherBulkOperation: [],
    leftOutListingSwitches: [],
    applicableItemCount: 1,
  };
  const savingAccounts = new SavingAccounts();
  const { account } = savingAccounts.recordOf('product:1', () => ({
    kept: null,
    tellUnsaved: () => {},
  }));
  draw(
    <SavingAccountsProvider value={savingAccounts}>
      <BulkOperationDetailScreenPage
        bulkOperationId="57"
        ports={sampleBulkOperationDetailPorts(items, {
          previewFailedItemsResend: async () => doneOf({ itemsPlan }),
          resendFailedItems,
        })}
      />
    </SavingAccountsProvider>,
  );
  await expect.element(page.getByRole('link', { name: '商品 2' })).toBeVisible();
  await expect.element(page.getByText('商品 3')).not.toBeInTheDocument();
  await page.getByRole('tab', { name: 'できなかった 2' }).click();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByText('商品 3')).toBeVisible();
  await expect.element(page.getByRole('tab', { name: 'すべて 3' })).toHaveFocus();

  const resend = page.getByRole('button', { name: /もう一度送る$/ });
  account.fieldOf('base-price').enterText('12a', '1200');
  await resend.click();
  await button('1 件を送る').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('「商品 1」: 保存できなかった入力を修正すると出品できます');
  account.fieldOf('base-price').dropText();
  await resend.click();
  await button('1 件を送る').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await resend.click();
  await expect
    .element(page.getByRole('status'))
    .toMatchTextContent(/1 件を、新しい一括操作として始めました/);
  await resend.click({ force: true });
  const [first, second, ...others] = resendFailedItems.mock.calls;
  expect(first?.[0]).toMatchObject({ failedProductIds: [1] });
  expect(second).toEqual(first);
  expect(others).toEqual([]);
});

test('a product that was left out is sent again later, and one that was sent again stays out', async () => {
  localStorage.setItem(SELLER_ID_STORAGE_NAME, '1');
  const sent: (readonly number[])[] = [];
  let trashedId: number | null = 2;
  const ports = sampleBulkOperationDetailPorts([sampleFailedItemOf(1), sampleFailedItemOf(2)], {
    previewFailedItemsResend: async ({ failedProductIds }) => {
      const items = failedProductIds.map((productId) => ({
        productId,
        targetName: `商品 ${productId}`,
        declinedReason: productId === trashedId ? BulkTargetDeclineReason.PRODUCT_ON_SALE : null,
        errorNumber: null,
      }));
      return doneOf({
        itemsPlan: {
          items,
          productsWaitingInOtherBulkOperation: [],
          leftOutListingSwitches: [],
          applicableItemCount: 1,
        },
      });
    },
    resendFailedItems: async ({ failedProductIds }) => {
      sent.push(failedProductIds);
      return doneOf({ bulkOperationId: '58', isAlreadyStarted: false });
    },
  });
  const savingAccounts = new SavingAccounts();
  const visit = (number: number) => (
    <SavingAccountsProvider key={number} value={savingAccounts}>
      <BulkOperationDetailScreenPage bulkOperationId="57" ports={ports} />
    </SavingAccountsProvider>
  );
  const drawAnew = draw(visit(1));
  await button('できなかった 2 件をもう一度送る').click();
  await button('1 件を送る').click();
  await expect.element(page.getByRole('status')).toBeVisible();

  trashedId = null;
  drawAnew(visit(2));
  await button('できなかった 1 件をもう一度送る').click();
  await button('1 件を送る').click();
  await expect.element(page.getByRole('status')).toBeVisible();
  expect(sent).toEqual([[1], [2]]);
});

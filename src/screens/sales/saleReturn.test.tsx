import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { SoldSale } from '#screens/catalogue/sales/saleRecords.ts';
import {
  SaleCancellationCause,
  StockReturnState,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { SalesScreenPage } from './SalesScreenPage.tsx';
import type { SalesServerPort } from './salesScreenPorts.ts';
import {
  done,
  NOT_REACHED,
  refusedFor,
  sampleSale,
  sampleSalesPorts,
} from './sampleSalesScreen.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const RETURNABLE = sampleSale(4, { canRegisterReturn: true });

async function openReturnSheet(
  registerSaleReturn: SalesServerPort['registerSaleReturn'],
  saleAfterwards: SoldSale,
) {
  await page.viewport(1280, 800);
  let sale = RETURNABLE;
  const ports = sampleSalesPorts([], [], {
    readSales: () => done({ sales: [sale], totalCount: 1 }),
    registerSaleReturn: (saleId) => {
      sale = saleAfterwards;
      return registerSaleReturn(saleId);
    },
  });
  draw(<SalesScreenPage ports={ports} />);
  await button('詳しく見る').click();
  await button('返品された').click();
}

test.each([
  ['whose answer got lost', NOT_REACHED],
  ['that another window has recorded', refusedFor('SALE_NOT_RETURNABLE')],
])('a return %s is told as recorded once the sale shows it', async (_name, answer) => {
  await openReturnSheet(async () => answer, {
    ...RETURNABLE,
    canRegisterReturn: false,
    cancellation: {
      cancellationCause: SaleCancellationCause.RETURNED,
      stockReturnState: StockReturnState.PENDING,
    },
  });
  await button('返品を記録する').click();
  await expect
    .element(
      page.getByText('返品を記録しました。在庫を戻すかは、通知の「対応する」で選んでください。'),
    )
    .toBeVisible();
  await button('閉じる').last().click();
  // The details stay open over the reading, and no second return is offered.
  await expect.element(page.getByText('返品された・在庫を戻すかの選択待ち')).toBeVisible();
  await expect.element(button('返品された')).not.toBeInTheDocument();
});

test('a return that was refused can be tried again', async () => {
  const registerSaleReturn = vi
    .fn(sampleSalesPorts().serverPort.registerSaleReturn)
    .mockResolvedValueOnce(refusedFor('SALE_NOT_COMPLETED'));
  await openReturnSheet(registerSaleReturn, RETURNABLE);
  await button('返品を記録する').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SALE-413/);
  await button('返品を記録する').dblClick();
  await expect.element(page.getByText(/^返品を記録しました。戻った物は/)).toBeVisible();
  expect(registerSaleReturn).toHaveBeenCalledTimes(2);
});

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  type SaleIntakeAwaitingAnswer,
  SaleIntakeAwaitingAnswerState,
  SaleIntakeStateAfterTreatingAsSold,
} from '#screens/catalogue/sales/saleRecords.ts';
import { newSalesReading } from '../salesReading.ts';
import type { SalesServerPort } from '../salesScreenPorts.ts';
import {
  done,
  NOT_REACHED,
  refusedFor,
  sampleSaleIntake,
  sampleSalesPorts,
} from '../sampleSalesScreen.ts';
import { SaleIntakeAnswerWindow } from './SaleIntakeAnswerWindow.tsx';

const UNCONFIRMED = sampleSaleIntake(5, {
  state: SaleIntakeAwaitingAnswerState.UNCONFIRMED,
  product: { productId: 7, productName: 'デニムジャケット', listedVariationIds: [71] },
});
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

/** `waiting` is what the server still lists once an answer was sent. */
function drawWindow(
  saleIntake: SaleIntakeAwaitingAnswer,
  serverPort: Partial<SalesServerPort>,
  waiting: readonly SaleIntakeAwaitingAnswer[] = [saleIntake],
) {
  const onClose = vi.fn();
  const ports = sampleSalesPorts([], waiting, serverPort);
  draw(
    <SaleIntakeAnswerWindow
      ports={ports}
      saleIntake={saleIntake}
      intakesReading={newSalesReading(ports.serverPort.readSaleIntakesAwaitingAnswer)}
      now={new Date('2026-03-07T06:05:00Z')}
      onClose={onClose}
    />,
  );
  return onClose;
}

test('a sale is linked to the product chosen last, once', async () => {
  const answer = Promise.withResolvers<Awaited<ReturnType<typeof done<null>>>>();
  const linkSaleIntakeToProduct = vi.fn(() => answer.promise);
  const onClose = drawWindow(sampleSaleIntake(5), { linkSaleIntakeToProduct });
  await button('商品に紐付ける').click();
  await button('マグカップ').click();
  await expect.element(button('紐付ける')).toBeEnabled();
  // A search takes the choice back: what it finds may not hold the chosen product.
  await button('探す').click();
  await expect.element(button('紐付ける')).toBeDisabled();
  await button('デニムジャケット').click();
  await expect.element(button('紐付ける')).toBeDisabled();
  await page.getByRole('combobox', { name: '紐付ける種類' }).selectOptions('L（在庫 2）');
  await button('紐付ける').dblClick();
  await expect.element(button('送っています…')).toBeDisabled();
  await expect.element(button('やめる')).toBeDisabled();
  answer.resolve(await done(null));
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(linkSaleIntakeToProduct.mock.calls).toEqual([[5, { productId: 7, variationId: 71 }]]);
});

test("a sale of the seller's second listing leads to the stock that it takes a piece from", async () => {
  drawWindow(sampleSaleIntake(5), {
    linkSaleIntakeToProduct: async () => refusedFor('SELLING_PAGE_ALREADY_EXISTS'),
  });
  await button('商品に紐付ける').click();
  await button('マグカップ').click();
  await button('紐付ける').click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/商品の画面で在庫を減らしてください/);
  await expect
    .element(page.getByRole('link', { name: '商品を開く' }))
    .toHaveAttribute('href', expect.stringContaining('listing/8?focus=product-content'));
});

test('a bundle holds each variation once, and the seller is told to count the others herself', async () => {
  const linkSaleIntakeAsBundle = vi.fn(() => done(null));
  const onClose = drawWindow(sampleSaleIntake(5), { linkSaleIntakeAsBundle });
  await button('まとめ商品として紐付ける').click();
  await expect
    .element(page.getByText('「マグカップ 2 個セット」（4,800 円・売れています）'))
    .toBeVisible();
  await button('マグカップ').click();
  await button('中身に加える').click();
  await button('中身に加える').click();
  await expect.element(page.getByText(/残りの個数を商品の画面で在庫から減らして/)).toBeVisible();
  await expect.element(button('マグカップ（M）を中身から外す')).toBeVisible();
  await button('紐付ける').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(linkSaleIntakeAsBundle.mock.lastCall).toMatchObject([5, { componentVariationIds: [80] }]);
});

test('the question whether a listing has sold does not call it sold', async () => {
  drawWindow(UNCONFIRMED, {});
  await expect.element(page.getByText('「マグカップ 2 個セット」')).toBeVisible();
});

test('a sale counts as sold for the variation that only the seller knows', async () => {
  const treatSaleIntakeAsSold = vi
    .fn<SalesServerPort['treatSaleIntakeAsSold']>()
    .mockResolvedValueOnce(refusedFor('VARIATION_CHOICE_MISSING'))
    // The listing may have changed its variations meanwhile.
    .mockResolvedValueOnce(refusedFor('VARIATION_CHOICE_MISSING'))
    .mockResolvedValue(
      await done({ saleIntakeState: SaleIntakeStateAfterTreatingAsSold.RECORDED }),
    );
  const onClose = drawWindow(UNCONFIRMED, { treatSaleIntakeAsSold });
  await button('売れた').click();
  await button('売れたとして記録する').click();
  await expect.element(page.getByRole('dialog', { name: '売れた種類を選ぶ' })).toBeVisible();
  await button('売れたとして記録する').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await button('売れたとして記録する').click();
  await expect.element(page.getByText('売却を記録し、在庫を減らしました。')).toBeVisible();
  expect(treatSaleIntakeAsSold.mock.calls).toEqual([
    [5, null],
    [5, 71],
    [5, 71],
  ]);
  await button('閉じる').last().click();
  expect(onClose).toHaveBeenCalledOnce();
});

test('an answer that got lost, but was taken, is no failure', async () => {
  const onClose = drawWindow(UNCONFIRMED, { ignoreSaleIntake: async () => NOT_REACHED }, []);
  await button('売れていない').click();
  await button('売れていない').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
});

test('the first answer counts, though the seller did not hear of it and has sent another one', async () => {
  const readSaleIntakesAwaitingAnswer = vi
    .fn<SalesServerPort['readSaleIntakesAwaitingAnswer']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockReturnValue(done([]));
  const linkSaleIntakeToProduct = vi
    .fn<SalesServerPort['linkSaleIntakeToProduct']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(refusedFor('SALE_INTAKE_ABSENT'));
  const onClose = drawWindow(sampleSaleIntake(5), {
    linkSaleIntakeToProduct,
    readSaleIntakesAwaitingAnswer,
  });
  await button('商品に紐付ける').click();
  await button('マグカップ').click();
  await button('紐付ける').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await button('デニムジャケット').click();
  await page.getByRole('combobox', { name: '紐付ける種類' }).selectOptions('L（在庫 2）');
  await button('紐付ける').click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/この売却は、もう紐付けたか対象外にしています。/);
  expect(onClose).not.toHaveBeenCalled();
});

test('a sale whose listing was imported meanwhile is not linked again, but recorded', async () => {
  const { product } = UNCONFIRMED;
  drawWindow(sampleSaleIntake(5, { product }), {});
  await expect.element(page.getByRole('dialog', { name: '取り込んだ出品の売却' })).toBeVisible();
  await expect.element(button('商品に紐付ける')).not.toBeInTheDocument();
  await button('売れた').click();
  await button('売れたとして記録する').click();
  await expect.element(page.getByText('売却を記録し、在庫を減らしました。')).toBeVisible();
});

test('an answer that was not taken can be sent again', async () => {
  const ignoreSaleIntake = vi
    .fn<SalesServerPort['ignoreSaleIntake']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValueOnce(refusedFor('SALE_INTAKE_IN_PROGRESS'))
    .mockResolvedValue(await done(null));
  const onClose = drawWindow(UNCONFIRMED, { ignoreSaleIntake });
  await button('売れていない').click();
  await button('売れていない').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await button('売れていない').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/いま確認中です/);
  expect(onClose).not.toHaveBeenCalled();
  await button('売れていない').click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(ignoreSaleIntake).toHaveBeenCalledTimes(3);
});

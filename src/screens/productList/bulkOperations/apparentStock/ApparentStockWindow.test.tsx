import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { sampleVariedProductOf } from '#screens/product/variations/sampleVariedProduct.ts';
import { ProductListScreenPage } from '#screens/productList/ProductListScreenPage.tsx';
import type { ApparentStockPorts } from '#screens/productList/reading/bulkOperationPorts.ts';
import { sampleBulkPorts } from '#screens/productList/sampleBulkPorts.ts';
import {
  done,
  NOT_REACHED,
  sampleProduct,
  sampleProductListPorts,
} from '#screens/productList/sampleProductList.ts';

test('the server is asked for a few products at a time, and a save leaves what is being typed', async () => {
  await page.viewport(1280, 800);
  const productIds = Array.from({ length: 10 }, (_, index) => index + 1);
  let underWay = 0;
  let mostUnderWay = 0;
  const readProduct = vi.fn<ApparentStockPorts['productPort']['readProduct']>(async (productId) => {
    underWay += 1;
    mostUnderWay = Math.max(mostUnderWay, underWay);
    await Promise.resolve();
    underWay -= 1;
    if (productId === 2) return NOT_REACHED;
    return done({ ...sampleVariedProductOf([{ name: '赤' }, { name: '青' }]), productId });
  });
  const saving = Promise.withResolvers<void>();
  const changeApparentStock = vi.fn(async () => {
    await saving.promise;
    return done(null);
  });
  const bulkOperationPorts = {
    ...sampleBulkPorts({ readMatchingProductIds: () => done(productIds) }),
    apparentStockPorts: {
      productPort: { readProduct },
      productDetailPort: { changeApparentStock },
    } as unknown as ApparentStockPorts, // the test changes no allocation
  };
  draw(
    <ProductListScreenPage
      ports={sampleProductListPorts(
        productIds.map((id) => sampleProduct(id)),
        {
          bulkOperationPorts,
        },
      )}
    />,
  );
  await page.getByRole('button', { name: /^全件選択/ }).click();
  await page.getByRole('button', { name: 'その他' }).click();
  await page.getByRole('button', { name: '見かけの在庫を種類ごとに入れる' }).click();
  const fieldOf = (name: string) => page.getByRole('textbox', { name: `${name}の見かけの在庫` });
  await fieldOf('赤').first().fill('2');
  expect(mostUnderWay).toBe(6);
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);

  await fieldOf('青').first().fill('1');
  await expect.poll(() => changeApparentStock.mock.calls).toEqual([[1, 2, false]]);
  const readBefore = readProduct.mock.calls.length;
  saving.resolve();
  await expect.poll(() => readProduct.mock.calls.length).toBe(readBefore + 1);
  await expect.element(fieldOf('青').first()).toHaveValue('1');
});

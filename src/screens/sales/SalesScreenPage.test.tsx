import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SalesScreenPage } from './SalesScreenPage.tsx';
import type { SalesServerPort } from './salesScreenPorts.ts';
import { done, sampleSale, sampleSaleIntake, sampleSalesPorts } from './sampleSalesScreen.ts';

test('who comes back to the window finds what was sold meanwhile', async () => {
  const readSales = vi
    .fn<SalesServerPort['readSales']>()
    .mockReturnValue(done({ sales: [], totalCount: 0 }));
  const readSaleIntakesAwaitingAnswer = vi
    .fn<SalesServerPort['readSaleIntakesAwaitingAnswer']>()
    .mockReturnValue(done([]));
  draw(
    <SalesScreenPage
      ports={sampleSalesPorts([], [], { readSales, readSaleIntakesAwaitingAnswer })}
    />,
  );
  await expect.element(page.getByText('売れた取引はありません')).toBeVisible();
  readSales.mockReturnValue(done({ sales: [sampleSale(4)], totalCount: 1 }));
  readSaleIntakesAwaitingAnswer.mockReturnValue(done([sampleSaleIntake(5)]));
  window.dispatchEvent(new Event('focus'));
  await expect.element(page.getByText('¥12,800')).toBeVisible();
  await expect.element(page.getByText('取り込んでいない出品の売却')).toBeVisible();
});

import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { SoldSaleTradeState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import type { MessageThreadTargetKindsOfAccount } from '#screens/session/executorRequests/executorMessageThreadTargetKindsPort.ts';
import { SalesScreenPage } from './SalesScreenPage.tsx';
import { readingEachListingOnce } from './saleIntake/useSoldListingReading.ts';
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

test('a sale that only the marketplace knows has its title there, and the price of the sale', async () => {
  const unknown = sampleSaleIntake(5, { listingTitle: null, product: null });
  const ports = sampleSalesPorts([], [unknown]);
  const readListing = vi.fn(ports.bundleListingReadingPort?.readBundleListing);
  const bundleListingReadingPort = readingEachListingOnce({ readBundleListing: readListing });
  draw(<SalesScreenPage ports={{ ...ports, bundleListingReadingPort }} />);
  await expect.element(page.getByText('マグカップ 2 個セット')).toBeVisible();
  await page.getByRole('button', { name: '対応する' }).click();
  await expect.element(page.getByText(/「マグカップ 2 個セット」（4,800 円・/)).toBeVisible();
  expect(readListing).toHaveBeenCalledOnce();
});

test('no sale can be pressed before what waits for the seller has its place above', async () => {
  const answer = Promise.withResolvers<void>();
  draw(
    <SalesScreenPage
      ports={sampleSalesPorts([sampleSale(4)], [], {
        readSaleIntakesAwaitingAnswer: async () => {
          await answer.promise;
          return done([sampleSaleIntake(5)]);
        },
      })}
    />,
  );
  await expect.element(page.getByRole('status', { name: '売れた取引を読み込み中' })).toBeVisible();
  await expect.element(page.getByText('¥12,800')).not.toBeInTheDocument();
  answer.resolve();
  await expect.element(page.getByText('¥12,800')).toBeVisible();
  await expect.element(page.getByText('取り込んでいない出品の売却')).toBeVisible();
});

test('who stays on the screen sees the end of a trade, and the way to its messages', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await page.viewport(1280, 800);
  const trade = { externalItemId: 'm4', urlId: 'm4', externalVariantId: '', externalSaleId: null };
  let sale = sampleSale(4, { tradeToMessage: trade });
  const kinds = [MessageThreadTargetKind.TRADE];
  let accounts: readonly MessageThreadTargetKindsOfAccount[] = [];
  draw(
    <SalesScreenPage
      ports={{
        ...sampleSalesPorts([], [], { readSales: () => done({ sales: [sale], totalCount: 1 }) }),
        messageThreadTargetKindsPort: { readMessageThreadTargetKinds: async () => accounts },
      }}
    />,
  );
  await page.getByRole('button', { name: '詳しく見る' }).click();
  await expect.element(page.getByText('取引中').first()).toBeVisible();
  const messages = page.getByRole('link', { name: '取引メッセージを書く' });
  await expect.element(messages).not.toBeInTheDocument();

  sale = { ...sale, tradeState: SoldSaleTradeState.COMPLETED, canRegisterReturn: true };
  accounts = [{ platformAccountId: 1, readableTargetKinds: kinds, replyableTargetKinds: kinds }];
  vi.advanceTimersByTime(120_000);
  await expect.element(page.getByRole('button', { name: '返品された' })).toBeVisible();
  await expect.element(messages).toBeVisible();
});

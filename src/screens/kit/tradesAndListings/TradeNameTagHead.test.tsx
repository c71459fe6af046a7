import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ProductPhotoShape, type TradeNameTag } from '#screens/catalogue/trades/tradeNameTag.ts';
import type { PublicPageOpener } from '#screens/navigation/publicPageOpening.ts';
import { PublicPageOpenerProvider } from '#screens/navigation/usePublicPageOpener.tsx';
import { TradeNameTagHead } from './TradeNameTagHead.tsx';

const NAME_TAG: TradeNameTag = {
  itemName: 'フィルムカメラ',
  platform: { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  partnerName: null,
  photo: { shape: ProductPhotoShape.NO_PHOTO },
  kindText: null,
  soldPrice: null,
  soldDateText: null,
  tradeBadge: null,
  isTradeBadgeShownInLine: false,
  productId: null,
  isSaleLinkShown: false,
  outsideNote: null,
};

const headWith = (
  platformPageUrl: string | null,
  openPublicPage: PublicPageOpener['openPublicPage'],
) => (
  <PublicPageOpenerProvider value={{ openPublicPage }}>
    <TradeNameTagHead
      nameTag={NAME_TAG}
      platformPageUrl={platformPageUrl}
      onBack={() => {}}
      onPhotoUnreadable={() => {}}
    />
  </PublicPageOpenerProvider>
);

test.each([null, 'javascript:alert(1)', 'http://shop.example/trades/1', 'file:///etc/hosts', ''])(
  'offers no page for the address %s',
  (address) => {
    draw(headWith(address, () => {}));
    expect(document.querySelector('[data-trade-head-aux]')).toBeNull();
  },
);

test('the host opens the page of the marketplace, and a refusal is told for that trade only', async () => {
  const opened: string[] = [];
  const refuse: PublicPageOpener['openPublicPage'] = (address, onNotOpened) => {
    opened.push(address);
    onNotOpened?.({ text: '頁を開けませんでした。', errorNumber: 'E-SCREEN-704' });
  };
  const drawAnew = draw(headWith('https://shop.example/trades/1', refuse));
  await page.getByRole('button', { name: 'フリマで開く' }).click();
  expect(opened).toEqual(['https://shop.example/trades/1']);
  await expect.element(page.getByRole('alert')).toMatchTextContent('E-SCREEN-704');

  drawAnew(headWith('https://shop.example/trades/2', refuse));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

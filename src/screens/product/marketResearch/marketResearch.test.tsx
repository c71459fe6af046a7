import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { MarketResearchReading } from '../ports/marketResearchReadings.ts';
import {
  PHOTO_BEING_READ_REASON,
  PhotoUploadMarketResearchLink,
} from './PhotoUploadMarketResearchLink.tsx';

const link = page.getByRole('button', { name: '相場を調べる' });

function readingOf(price: number): MarketResearchReading {
  return {
    isRead: true,
    soldListings: [
      {
        externalItemId: `m${price}`,
        title: 'デニム',
        price,
        soldAt: null,
        thumbnailUrl: null,
        pageUrl: `https://market.test/${price}`,
      },
    ],
  };
}

function drawLink(firstPhotoFile: Blob | undefined) {
  const researchMarket = vi.fn(async ({ platformCode }: { readonly platformCode: string }) =>
    readingOf(platformCode === 'RAKUMA' ? 900 : 1500),
  );
  const openPublicPage = vi.fn();
  draw(
    <DeclaredPlatformNamesProvider
      declaredPlatforms={[
        { platformCode: 'MERCARI', platformName: 'メルカリ' },
        { platformCode: 'RAKUMA', platformName: 'ラクマ' },
      ]}
    >
      <PhotoUploadMarketResearchLink
        marketResearchPort={{
          readMarketResearchPlatforms: async () => ({
            isRead: true,
            marketResearchPlatforms: [
              { platformCode: 'MERCARI', maxPhotoLongEdge: 400 },
              { platformCode: 'RAKUMA', maxPhotoLongEdge: 400 },
            ],
          }),
          researchMarket,
        }}
        firstPhotoFile={firstPhotoFile}
        publicPageOpener={{ openPublicPage }}
      />
    </DeclaredPlatformNamesProvider>,
  );
  return { researchMarket, openPublicPage };
}

test('each marketplace is searched once, and again when the seller asks', async () => {
  const { researchMarket, openPublicPage } = drawLink(new Blob());
  await link.click();
  const price = page.getByRole('region', { name: '相場' });
  await expect.element(price).toMatchTextContent(/¥1,500/);
  await page.getByRole('tab', { name: 'ラクマ' }).click();
  await expect.element(price).toMatchTextContent(/¥900/);
  await page.getByRole('tab', { name: 'メルカリ' }).click();
  await page.getByRole('button', { name: '「デニム」のページを開く' }).click();
  expect(openPublicPage).toHaveBeenCalledWith('https://market.test/1500');
  expect(researchMarket).toHaveBeenCalledTimes(2);

  researchMarket.mockRejectedValueOnce(new Error('gone'));
  await page.getByRole('button', { name: 'もう一度調べる' }).click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-826/);
});

test('a photo that is still being read is waited for', async () => {
  drawLink(undefined);
  await expect.element(link).toBeDisabled();
  await expect.element(link).toHaveAccessibleDescription(PHOTO_BEING_READ_REASON);
});

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import {
  done,
  NOT_REACHED,
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleImportPorts,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { ImportStartOrderKind } from '../starting/importStartOrder.ts';
import { ImportStartWindow } from './ImportStartWindow.tsx';

const STARTED = { bulkOperationId: 9, isAlreadyStarted: false, declinedItems: [] };
const button = (name: string) => page.getByRole('button', { name, exact: true });
const choice = (name: string) => page.getByRole('radio', { name, exact: true });

function drawWindow(listing: ListingSnapshot, shownSnapshots: readonly ListingSnapshot[] = []) {
  const startImport = vi.fn<ImportScreenPorts['serverPort']['startImport']>(() => done(STARTED));
  const onStarted = vi.fn();
  const onUncertain = vi.fn();
  draw(
    <ImportStartWindow
      context={{
        ports: sampleImportPorts([], { startImport }),
        platforms: SAMPLE_PLATFORMS,
        traits: SAMPLE_TRAITS,
      }}
      initialOrder={{ kind: ImportStartOrderKind.IMPORT, listing, shownSnapshots }}
      onClose={() => {}}
      onStarted={onStarted}
      onUncertain={onUncertain}
    />,
  );
  return { startImport, onStarted, onUncertain };
}

test('a start whose answer got lost is the same start in a window opened anew', async () => {
  const first = drawWindow(sampleListing(31));
  first.startImport.mockResolvedValueOnce(NOT_REACHED);
  await button('取り込む').click();
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  expect(first.onUncertain).toHaveBeenCalledOnce();

  const second = drawWindow(sampleListing(31));
  await button('取り込む').last().click();
  await vi.waitFor(() => expect(second.onStarted).toHaveBeenCalledOnce());
  expect(second.startImport.mock.lastCall).toEqual(first.startImport.mock.lastCall);
});

test('a listing that resembles a product is new only when the seller says so, or linked to it', async () => {
  const { startImport } = drawWindow(
    sampleListing(1, 'MERCARI', { similarExistingProducts: [similarProduct(7, 'デニム')] }),
  );
  await expect.element(button('取り込む')).toBeDisabled();
  await choice('新しい商品にする').click();
  const lostStart = Promise.withResolvers<typeof NOT_REACHED>();
  startImport.mockReturnValueOnce(lostStart.promise);
  await button('取り込む').click();
  // It can't be started as something else meanwhile.
  await expect.element(choice('この商品に紐付ける: デニム')).toBeDisabled();
  lostStart.resolve(NOT_REACHED);

  await choice('この商品に紐付ける: デニム').click();
  await expect.element(page.getByRole('dialog', { name: '既存の商品に紐付ける' })).toBeVisible();
  await button('紐付ける').click();
  expect(startImport.mock.lastCall).toMatchObject([
    {
      importItems: [
        {
          isNewProductConfirmed: false,
          importRequests: [
            {
              linkTargetProductId: 7,
              linkVariations: [{ externalVariantId: 'item-1', variationId: 11 }],
            },
          ],
        },
      ],
    },
    '出品を似ている商品に紐付ける',
  ]);
});

test('listings are gathered once each stands for a variation of the product', async () => {
  const partners = [sampleListing(2, 'RAKUMA'), sampleListing(3, 'MERCARI_SHOPS')];
  const { startImport } = drawWindow(
    sampleListing(1, 'MERCARI', { similarListingSnapshots: [2, 3].map(similarListing) }),
    partners,
  );
  await choice('ほかの出品とまとめる').click();
  await expect.element(page.getByText(/E-SCREEN-761/)).toBeVisible();
  await page.getByRole('combobox', { name: /^メルカリ:/ }).selectOptions('M');
  await page.getByRole('combobox', { name: /^ラクマ:/ }).selectOptions('名前の無い種類');
  await expect.element(page.getByText(/文字数の上限に合わせて短くしました/).first()).toBeVisible();
  await choice('ラクマ: デニムジャケット M').click();
  await button('まとめて取り込む').click();
  expect(startImport.mock.lastCall?.[0].importItems[0]).toMatchObject({
    sourceListing: { externalItemId: 'item-2' },
    importRequests: [
      { externalItemId: 'item-1', assignedExternalVariantId: 'm' },
      { externalItemId: 'item-2', assignedExternalVariantId: 'l' },
      { externalItemId: 'item-3', assignedExternalVariantId: null },
    ],
  });

  for (const name of ['ラクマ', 'メルカリShops']) {
    await page.getByRole('checkbox', { name: `${name}: デニムジャケット M` }).click();
  }
  await expect.element(button('まとめて取り込む')).toBeDisabled();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { NO_REPORTED_PLATFORM_LOGINS } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { SellerAttentionBandPlacement } from '../headLineAttention.ts';
import { ProductListAttention } from '../ProductListHeadLine.tsx';
import { done, NOT_REACHED } from '../sampleProductList.ts';
import { DuplicateProductPairsSheet } from './DuplicateProductPairsSheet.tsx';
import { DuplicateProductPairsReadingKind, NOT_READ_NOTICE } from './duplicatePairsEntrance.ts';
import { sampleDuplicatePair } from './sampleDuplicatePair.ts';

test('After a failed reading nothing can be merged, and the seller can leave', async () => {
  const onClose = vi.fn();
  draw(
    <DuplicateProductPairsSheet
      isOpen
      onClose={onClose}
      ports={{} as never} // nothing is merged
      pairs={{
        reading: { kind: DuplicateProductPairsReadingKind.FAILED },
        lastReadPairs: [sampleDuplicatePair(1, 2)],
        hiddenIdentities: new Set(),
        reread: () => {},
        hide: () => {},
        restoreAll: () => {},
      }}
    />,
  );
  await expect.element(page.getByRole('button', { name: /^別の品物です/ })).toBeDisabled();
  await page.getByRole('button', { name: '閉じる' }).click();
  expect(onClose).toHaveBeenCalledOnce();
});

test('a double click decides about the pair that the seller sees, not about the next one', async () => {
  const hide = vi.fn();
  const pairs = [sampleDuplicatePair(1, 2), sampleDuplicatePair(3, 4)];
  draw(
    <DuplicateProductPairsSheet
      isOpen
      onClose={() => {}}
      ports={{} as never} // nothing is merged
      pairs={{
        reading: { kind: DuplicateProductPairsReadingKind.READ, pairs },
        lastReadPairs: pairs,
        hiddenIdentities: new Set(),
        reread: () => {},
        hide,
        restoreAll: () => {},
      }}
    />,
  );
  await page.getByRole('button', { name: /^別の品物です/ }).dblClick();
  expect(hide).toHaveBeenCalledOnce();
});

test('why a merge stopped is told until the seller has the pairs checked again', async () => {
  const pairs = [sampleDuplicatePair(1, 2)];
  const reread = vi.fn();
  draw(
    <>
      <ConfirmDialogHost />
      <DuplicateProductPairsSheet
        isOpen
        onClose={() => {}}
        ports={{} as never} // the merge can't begin
        pairs={{
          reading: { kind: DuplicateProductPairsReadingKind.READ, pairs },
          lastReadPairs: pairs,
          hiddenIdentities: new Set(),
          reread,
          hide: () => {},
          restoreAll: () => {},
        }}
      />
    </>,
  );
  await page
    .getByRole('button', { name: /に 1 つにする/ })
    .first()
    .click();
  await page.getByRole('button', { name: '1 つにする', exact: true }).click();
  const notice = page.getByRole('alert');
  await expect.element(notice).toBeVisible();
  await page.getByRole('button', { name: 'もう一度確かめる' }).click();
  await expect.element(notice).not.toBeInTheDocument();
  expect(reread).toHaveBeenCalledTimes(2);
});

test('the list tells of pairs that came after it was first opened', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const goOnLater = () => vi.setSystemTime(Date.now() + 11 * 60_000);
  // The window may remember pairs of another test.
  goOnLater();
  const pairs = [sampleDuplicatePair(1, 2)];
  const readDuplicateProductPairs = vi.fn(() =>
    done({ pairs: [...pairs], nextAfterProductId: null }),
  );
  readDuplicateProductPairs.mockReturnValueOnce(NOT_REACHED);
  const ports = {
    readingPort: { readDuplicateProductPairs },
    hidingMemory: { recall: () => new Set<string>(), hide: () => {}, restoreAll: () => {} },
    mergingPorts: {} as never, // nothing is merged
    deviceId: null,
  };
  const drawAnew = draw(null);
  const open = () => {
    drawAnew(null);
    drawAnew(
      <ProductListAttention
        placement={SellerAttentionBandPlacement.BELOW_TABS}
        duplicatePairsPorts={ports}
        sellerAttentions={[]}
        accountPlatforms={[]}
        reportedLogins={NO_REPORTED_PLATFORM_LOGINS}
        attentionProductCount={0}
        onAttentionProductsShown={() => {}}
      />,
    );
  };
  open();
  await expect.element(page.getByText(NOT_READ_NOTICE.text)).toBeVisible();
  open();
  await expect.element(page.getByText(/商品が 1 組あります/)).toBeVisible();
  pairs.push(sampleDuplicatePair(3, 4));
  open();
  await expect.element(page.getByText(/商品が 1 組あります/)).toBeVisible();
  expect(readDuplicateProductPairs).toHaveBeenCalledTimes(2);
  goOnLater();
  open();
  await expect.element(page.getByText(/商品が 2 組あります/)).toBeVisible();
});

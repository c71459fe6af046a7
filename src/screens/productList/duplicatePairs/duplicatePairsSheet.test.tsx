import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { DuplicateProductPairsSheet } from './DuplicateProductPairsSheet.tsx';
import { DuplicateProductPairsReadingKind } from './duplicatePairsEntrance.ts';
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

import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SummaryOpeningKind } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { SummaryLine } from './SummaryLine.tsx';
import { SummaryLineList } from './SummaryLineList.tsx';

function Setting() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <SummaryLineList listLabel="設定">
      <SummaryLine
        label="購入のお礼"
        summary="自動で送る"
        opening={{
          kind: SummaryOpeningKind.IN_PLACE,
          isOpen,
          onOpenChange: setIsOpen,
          sheetTitle: 'お礼の文面',
        }}
      >
        <input aria-label="文面" />
      </SummaryLine>
    </SummaryLineList>
  );
}

test('a detail unfolds under its line, and stands in a window at phone width', async () => {
  await page.viewport(1280, 800);
  draw(<Setting />);
  const line = page.getByRole('button', { name: '購入のお礼 自動で送る' });
  const field = page.getByRole('textbox', { name: '文面' });
  const sheet = page.getByRole('dialog', { name: 'お礼の文面' });
  await line.click();
  await expect.element(line).toHaveAttribute('aria-expanded', 'true');
  await expect.element(field).toBeVisible();
  await expect.element(sheet).not.toBeInTheDocument();

  await page.viewport(375, 800);
  await expect.element(sheet.getByRole('textbox', { name: '文面' })).toBeVisible();
  await page.getByRole('button', { name: '閉じる' }).click();
  await expect.element(field).not.toBeInTheDocument();
  await expect.element(line).toHaveAttribute('aria-haspopup', 'dialog');
});

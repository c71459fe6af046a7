import type { ComponentProps } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { MobileLoginQrWindow } from './MobileLoginQrWindow.tsx';

test('a code that failed or expired is issued anew, and the phone’s work is read meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const issueQr = vi
    .fn<ComponentProps<typeof MobileLoginQrWindow>['issueQr']>()
    .mockResolvedValue({
      kind: ServerAnswerKind.DONE,
      doneBody: { mobileLoginUrl: 'https://selvio.example/m/', expiresInSeconds: 245 },
    })
    .mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  const reread = vi.fn();
  draw(
    <MobileLoginQrWindow
      words={{ title: 'スマホで開く', description: '', footnote: '' }}
      issueQr={issueQr}
      onRereadWhileOpen={reread}
      onClose={() => {}}
    />,
  );
  const reissue = page.getByRole('button', { name: '再発行' });
  // A press lets the clock go on for as long as it takes.
  const validity = page.getByText(/^有効期限まで 4:0\d$/);
  await expect.element(page.getByRole('alert')).toBeVisible();
  await reissue.click();
  await expect.element(validity).toBeVisible();
  await expect.element(page.getByRole('img')).toBeVisible();

  reread.mockClear();
  await vi.advanceTimersByTimeAsync(8000);
  expect(reread).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(240_000);
  await expect.element(page.getByText('有効期限切れ')).toBeVisible();
  await reissue.click();
  await expect.element(validity).toBeVisible();
});

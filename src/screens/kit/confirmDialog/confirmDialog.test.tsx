import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { ConfirmDialogHost } from './ConfirmDialogHost.tsx';
import { askConfirmation, confirmDialog, settleConfirmation } from './confirmDialog.ts';

const deletion = {
  title: '削除しますか？',
  description: '',
  sections: [],
  confirmLabel: '削除する',
};

beforeEach(async () => {
  await page.viewport(1280, 800);
  draw(<ConfirmDialogHost />);
});

test('gives the answer of the button, and no for every other way to close it', async () => {
  const confirmed = askConfirmation(deletion);
  await page.getByRole('button', { name: '削除する' }).click();
  expect(await confirmed).toBe(true);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  const left = askConfirmation(deletion);
  await expect.element(page.getByRole('button', { name: 'やめる' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(await left).toBe(false);
});

test('a new question answers the pending one no', async () => {
  const first = askConfirmation(deletion);
  const second = confirmDialog({ title: '離れますか？' });
  expect(await first).toBe(false);
  await expect.element(page.getByRole('dialog', { name: '離れますか？' })).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  expect(await second).toBe(true);
});

test.each([
  ['a second Enter', () => userEvent.keyboard('{Tab}{Enter}{Enter}')],
  ['a double click', () => page.getByRole('button', { name: '削除する' }).dblClick()],
])('a question that follows at once is not confirmed by %s', async (_, confirmTwice) => {
  const second = vi.fn();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(-1000);
  askConfirmation(deletion).then(() => askConfirmation(deletion).then(second));
  await expect.element(page.getByRole('button', { name: 'やめる' })).toHaveFocus();
  // By now the first question has been open for a second.
  clock.mockRestore();
  await confirmTwice();
  settleConfirmation(false);
  await expect.poll(() => second).toHaveBeenCalledExactlyOnceWith(false);
});

test('asked from a window, it closes alone and gives the focus back', async () => {
  const settle = vi.fn();
  const closeWindow = vi.fn();
  draw(
    <ScreenWindow isOpen onOpenChange={closeWindow} title="商品">
      <button type="button" onClick={() => askConfirmation(deletion).then(settle)}>
        消す
      </button>
    </ScreenWindow>,
  );
  const asking = page.getByRole('button', { name: '消す' });
  await asking.click();
  await expect.element(page.getByRole('button', { name: 'やめる' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(asking).toHaveFocus();
  expect(settle).toHaveBeenCalledExactlyOnceWith(false);
  expect(closeWindow).not.toHaveBeenCalled();
});

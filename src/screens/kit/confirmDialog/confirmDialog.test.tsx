import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { ConfirmDialogHost } from './ConfirmDialogHost.tsx';
import { askConfirmation, confirmDialog, declineAllConfirmations } from './confirmDialog.ts';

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

test('a new question waits for the answer of the pending one', async () => {
  const first = askConfirmation(deletion);
  const second = confirmDialog({ title: '離れますか？' });
  await page.getByRole('button', { name: '削除する' }).click();
  expect(await first).toBe(true);
  await expect.element(page.getByRole('dialog', { name: '離れますか？' })).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  expect(await second).toBe(true);
});

test.each([
  ['a second Enter', () => userEvent.keyboard('{Tab}{Enter}{Enter}')],
  ['a double click', () => page.getByRole('button', { name: '削除する' }).dblClick()],
])('a question that waited is not confirmed by %s', async (_, confirmTwice) => {
  const [first, second] = [vi.fn(), vi.fn()];
  void askConfirmation(deletion).then(first);
  void askConfirmation(deletion).then(second);
  await expect
    .element(page.getByRole('button', { name: '削除する' }))
    .toHaveAttribute('aria-disabled', 'false');
  await confirmTwice();
  await expect.poll(() => first).toHaveBeenCalledExactlyOnceWith(true);
  declineAllConfirmations();
  await expect.poll(() => second).toHaveBeenCalledExactlyOnceWith(false);
});

test('a press counts only if it began when the question could have been read', async () => {
  const answer = vi.fn();
  void askConfirmation(deletion).then(answer);
  const confirm = page.getByRole('button', { name: '削除する' });
  await expect.element(confirm).toBeVisible();
  const element = confirm.element();
  element.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await expect.element(confirm).toHaveAttribute('aria-disabled', 'false');
  element.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  await confirm.click();
  await expect.poll(() => answer.mock.calls).toEqual([[true]]);
});

test('with the login, every question ends with no', async () => {
  const answers = [askConfirmation(deletion), askConfirmation(deletion)];
  declineAllConfirmations();
  expect(await Promise.all(answers)).toEqual([false, false]);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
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

import { Toaster } from 'sonner';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ActionButton } from './ActionButton.tsx';
import { OperationButton } from './OperationButton.tsx';
import { RereadButton, RereadButtonForm } from './RereadButton.tsx';
import { SavedMark, useSavedMark } from './SavedMark.tsx';

const button = page.getByRole('button');

test('a blocked button tells its reason once and does nothing else', async () => {
  const act = vi.fn();
  const drawAnew = draw(
    <>
      <ActionButton blockedReason="メイン PC でだけ押せます。" onClick={act}>
        取り下げる
      </ActionButton>
      <Toaster position="top-right" />
    </>,
  );
  const press = page.getByRole('button', { name: '取り下げる' });
  await press.click({ force: true });
  await press.click({ force: true });
  await expect.element(page.getByRole('listitem')).toHaveTextContent('メイン PC でだけ押せます。');
  drawAnew(
    <ActionButton busy onClick={act}>
      取り下げる
    </ActionButton>,
  );
  await press.click({ force: true });
  expect(act).not.toHaveBeenCalled();
});

test('a blocked button to which a closed question gives the focus back keeps its reason to itself', async () => {
  draw(
    <>
      <button
        type="button"
        onClick={() => page.getByRole('button', { name: '取り下げる' }).element().focus()}
      >
        閉じる
      </button>
      <ActionButton blockedReason="メイン PC でだけ押せます。" onClick={() => {}}>
        取り下げる
      </ActionButton>
    </>,
  );
  const reason = page.getByRole('tooltip');
  await page.getByRole('button', { name: '閉じる' }).click();
  await expect.element(page.getByRole('button', { name: '取り下げる' })).toHaveFocus();
  await expect.element(reason).not.toBeInTheDocument();
  await userEvent.tab({ shift: true });
  await userEvent.tab();
  await expect.element(reason).toBeInTheDocument();
});

test('an operation starts once with a double click, and again only when it has ended', async () => {
  const work = Promise.withResolvers<void>();
  const list = vi.fn<() => unknown>(() => work.promise).mockReturnValueOnce(undefined);
  draw(<OperationButton onPress={list}>出品する</OperationButton>);
  await button.dblClick();
  expect(list).toHaveBeenCalledOnce();
  await button.click();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  await button.click({ force: true });
  expect(list).toHaveBeenCalledTimes(2);
  work.resolve();
  await expect.element(button).toHaveAttribute('aria-busy', 'false');
});

test('a reread button reads once at a time, also after a failure', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const reading = Promise.withResolvers<void>();
  const reread = vi.fn(() => reading.promise);
  draw(<RereadButton form={RereadButtonForm.MARK_ONLY} onReread={reread} />);
  await expect.element(button).toHaveAccessibleName('再読み込み');
  await button.dblClick();
  expect(reread).toHaveBeenCalledOnce();
  await expect.element(button).toHaveAttribute('aria-disabled', 'true');
  reading.reject(new Error('届かなかった'));
  await expect.element(button).toHaveAttribute('aria-disabled', 'false');
  await button.click();
  expect(reread).toHaveBeenCalledTimes(2);
});

function Saving() {
  const { isSavedMarkShown, showSavedMark } = useSavedMark();
  return (
    <>
      <button type="button" onClick={showSavedMark}>
        保存する
      </button>
      <SavedMark isShown={isSavedMarkShown} text="保存しました" />
    </>
  );
}

test('the saved mark stays for two seconds after the last saving', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    draw(<Saving />);
    await button.click();
    vi.advanceTimersByTime(1500);
    await button.click();
    vi.advanceTimersByTime(1999);
    await expect.element(page.getByText('保存しました')).toBeVisible();
    vi.advanceTimersByTime(1);
    await expect.element(page.getByText('保存しました')).not.toBeInTheDocument();
  } finally {
    vi.useRealTimers();
  }
});

import { useState } from 'react';
import { Toaster, toast } from 'sonner';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { MoreOperationsMenu } from '#screens/kit/operations/MoreOperationsMenu.tsx';
import { OperationWindow, OperationWindowActions } from './OperationWindow.tsx';
import { WindowInitialFocus } from './windowLooks.ts';
import { WindowClosingHold } from './windowSurroundings.tsx';

const dialog = page.getByRole('dialog');
const opener = page.getByRole('button', { name: '開く' });

beforeEach(async () => {
  await page.viewport(1280, 800);
});

function Opened({ initialFocus }: { readonly initialFocus?: WindowInitialFocus }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        開く
      </button>
      <OperationWindow
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        title="価格を変える"
        initialFocus={initialFocus}
      >
        <input aria-label="価格" />
      </OperationWindow>
    </>
  );
}

function Steps() {
  const [openedStep, setOpenedStep] = useState(0);
  const close = () => setOpenedStep(0);
  return (
    <>
      <button type="button" onClick={() => setOpenedStep(1)}>
        開く
      </button>
      <OperationWindow isOpen={openedStep === 1} onClose={close} title="選ぶ">
        <button type="button" onClick={() => setOpenedStep(2)}>
          次へ
        </button>
      </OperationWindow>
      <OperationWindow isOpen={openedStep === 2} onClose={close} title="確かめる" />
    </>
  );
}

function Shrinking({ onClose }: { readonly onClose: () => void }) {
  const [isChosen, setIsChosen] = useState(false);
  return (
    <OperationWindow isOpen onClose={onClose} title="売れたか確かめられない売却">
      {isChosen ? (
        <p>元に戻せません。</p>
      ) : (
        <button type="button" className="h-96 w-full" onClick={() => setIsChosen(true)}>
          対象外にする
        </button>
      )}
    </OperationWindow>
  );
}

const DELETION = {
  title: '削除しますか？',
  description: '',
  sections: [],
  confirmLabel: '削除する',
};

function OpenedOverOpener({ onConfirm }: { readonly onConfirm: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" className="fixed inset-0" onClick={() => setIsOpen(true)}>
        開く
      </button>
      <OperationWindow isOpen={isOpen} onClose={() => {}} title="消しますか？">
        <button type="button" className="h-40 w-full" onClick={onConfirm}>
          消す
        </button>
      </OperationWindow>
    </>
  );
}

function OverOtherButton({
  isRemoved,
  onPressBelow,
  onDelete,
}: {
  readonly isRemoved: boolean;
  readonly onPressBelow: () => void;
  readonly onDelete: () => void;
}) {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <>
      <button type="button" className="fixed inset-0" onClick={onPressBelow}>
        出品を止める
      </button>
      {(isOpen || !isRemoved) && (
        <OperationWindow isOpen={isOpen} onClose={() => {}} title="消しますか？">
          <button
            type="button"
            className="h-40 w-full"
            onClick={() => {
              onDelete();
              setIsOpen(false);
            }}
          >
            削除する
          </button>
        </OperationWindow>
      )}
    </>
  );
}

const LONG_AGO = -1e9;

/** However slow the machine is, the window has then only just opened. */
async function openBy(press: () => unknown, openedAt = 1e9): Promise<void> {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(openedAt);
  await press();
  await expect.element(dialog).toBeVisible();
  clock.mockRestore();
}

test('the second press of a double click, beside the question that the first asked, leaves it open', async () => {
  const answer = vi.fn();
  draw(
    <>
      <button type="button" onClick={() => askConfirmation(DELETION).then(answer)}>
        開く
      </button>
      <ConfirmDialogHost />
    </>,
  );
  await openBy(() => opener.click());
  await page.elementLocator(document.body).click({ position: { x: 5, y: 5 }, force: true });
  await page.getByRole('button', { name: '削除する' }).click();
  await expect.poll(() => answer.mock.calls).toEqual([[true]]);
});

test('a double click that makes the window smaller leaves it open', async () => {
  const onClose = vi.fn();
  await openBy(() => draw(<Shrinking onClose={onClose} />), LONG_AGO);
  await page.getByRole('button', { name: '対象外にする' }).dblClick({ position: { x: 5, y: 5 } });
  await expect.element(page.getByText('元に戻せません。')).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();
});

test.each(['disappears', 'is removed at once'])(
  'a double click that closes a window which %s does not press what lies below',
  async (ending) => {
    const [deleteProduct, stopListing] = [vi.fn(), vi.fn()];
    draw(
      <OverOtherButton
        isRemoved={ending === 'is removed at once'}
        onPressBelow={stopListing}
        onDelete={deleteProduct}
      />,
    );
    await page.getByRole('button', { name: '削除する' }).dblClick();
    await expect.element(dialog).not.toBeInTheDocument();
    expect(deleteProduct).toHaveBeenCalledOnce();
    expect(stopListing).not.toHaveBeenCalled();
    await page.getByRole('button', { name: '出品を止める' }).click();
    expect(stopListing).toHaveBeenCalledOnce();
  },
);

test('a double click on what lies under a button of the window does not press that too', async () => {
  const confirm = vi.fn();
  draw(<OpenedOverOpener onConfirm={confirm} />);
  await openBy(() => opener.dblClick({ delay: 150 }));
  expect(confirm).not.toHaveBeenCalled();
  await page.getByRole('button', { name: '消す' }).click();
  expect(confirm).toHaveBeenCalledOnce();
});

test('what was typed stays when the window becomes a sheet and back', async () => {
  draw(<Opened />);
  await opener.click();
  const field = page.getByLabelText('価格', { exact: true });
  await field.fill('4800');
  for (const [width, isSheet] of [
    [375, true],
    [1280, false],
  ] as const) {
    await page.viewport(width, 800);
    await expect.poll(() => dialog.element().getBoundingClientRect().left === 0).toBe(isSheet);
    await expect.element(field).toHaveValue('4800');
  }
});

test.each([375, 1280])('at %i px the focus goes in and comes back to the opener', async (width) => {
  await page.viewport(width, 800);
  draw(<Opened initialFocus={WindowInitialFocus.TITLE} />);
  await opener.click();
  await expect.element(page.getByRole('heading', { name: '価格を変える' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(opener).toHaveFocus();
});

test('a window that another one opened and then closed gives the focus to the first opener', async () => {
  draw(<Steps />);
  await opener.click();
  await page.getByRole('button', { name: '次へ' }).click();
  await expect.element(page.getByRole('heading', { name: '選ぶ' })).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(opener).toHaveFocus();
});

test.each([375, 1280])('at %i px nothing closes it until every sending ends', async (width) => {
  await page.viewport(width, 800);
  const close = vi.fn();
  const windowWhile = (isSending: boolean, isOtherSending: boolean) => (
    <OperationWindow isOpen title="価格を変える" onClose={close}>
      <WindowClosingHold isSending={isOtherSending} />
      <OperationWindowActions
        confirmLabel="変える"
        isConfirmable
        isSending={isSending}
        onCancel={close}
      />
    </OperationWindow>
  );
  const tryToClose = async () => {
    await userEvent.keyboard('{Escape}');
    await page.elementLocator(document.body).click({ position: { x: 5, y: 5 }, force: true });
  };
  const drawAnew = draw(windowWhile(true, true));
  await expect.element(page.getByRole('button', { name: 'やめる' })).toBeDisabled();
  await expect.element(page.getByRole('button', { name: '閉じる' })).toBeDisabled();
  await tryToClose();
  drawAnew(windowWhile(false, true));
  await tryToClose();
  expect(close).not.toHaveBeenCalled();

  drawAnew(windowWhile(false, false));
  await expect.element(page.getByRole('button', { name: 'やめる' })).toBeEnabled();
  await userEvent.keyboard('{Escape}');
  expect(close).toHaveBeenCalledOnce();
});

test('closing a toast that lies over the window leaves the window open', async () => {
  const close = vi.fn();
  const content = (
    <>
      <Toaster closeButton />
      <OperationWindow isOpen title="価格を変える" onClose={close} />
    </>
  );
  await openBy(() => draw(content), LONG_AGO);
  toast('価格を入れてください。');
  await page.getByRole('button', { name: 'Close toast' }).click();
  await expect.element(page.getByText('価格を入れてください。')).not.toBeInTheDocument();
  expect(close).not.toHaveBeenCalled();
});

test('a press beside the window that closes a menu of it leaves the window open', async () => {
  const close = vi.fn();
  const content = (
    <OperationWindow isOpen title="価格を変える" onClose={close}>
      <MoreOperationsMenu title="その他" operations={[{ label: '複製', onSelect: () => {} }]} />
    </OperationWindow>
  );
  const pressBeside = () =>
    page.elementLocator(document.body).click({ position: { x: 5, y: 5 }, force: true });
  await openBy(() => draw(content), LONG_AGO);
  await expect.element(page.getByRole('button', { name: 'その他' })).toHaveFocus();
  // By the keyboard: after a click, the press beside the window could count as the second of a double click.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menu')).toBeVisible();
  await pressBeside();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  expect(close).not.toHaveBeenCalled();
  await pressBeside();
  expect(close).toHaveBeenCalledOnce();
});

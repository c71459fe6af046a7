import { Toaster } from 'sonner';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { MoreOperationsMenu } from './MoreOperationsMenu.tsx';
import { OperationBand } from './OperationBand.tsx';

const change = vi.fn();
const operations = ['出品', '価格変更', '在庫変更', 'コメント送信'].map((label) => ({
  operationName: label,
  label,
  onPress: change,
}));
const trash = {
  operationName: 'ゴミ箱',
  label: 'ゴミ箱',
  onPress: () => void confirmDialog({ title: 'ゴミ箱に入れますか？' }),
};
const blocked = { ...trash, operationName: '複製', label: '複製', unavailableReason: '選べません' };

const button = (name: string) => page.getByRole('button', { name, exact: true });
const others = button('その他');

function Band({ width }: { readonly width?: number }) {
  return (
    <div style={{ width }}>
      <OperationBand
        operations={[...operations, blocked, trash]}
        bandLabel="選んだ商品の操作"
        otherOperationsLabel="その他"
        otherOperationsTitle="その他の操作"
      />
      <ConfirmDialogHost />
      <Toaster position="top-right" />
    </div>
  );
}

beforeEach(async () => {
  change.mockClear();
  await page.viewport(1280, 800);
});

test.each([375, 1280])('at %i px the other operations run, or tell why not', async (width) => {
  await page.viewport(width, 800);
  draw(<Band width={340} />);
  await others.click();
  // A forced click waits for nothing, not even for the sheet to be there.
  await expect.element(button('複製')).toBeInViewport();
  await button('複製').click({ force: true });
  await button('複製').click({ force: true });
  await expect.element(page.getByRole('listitem')).toHaveTextContent('選べません');

  await button('ゴミ箱').click();
  const question = page.getByRole('dialog', { name: 'ゴミ箱に入れますか？' });
  await expect.element(question).toBeVisible();
  await expect.element(button('複製')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(others).toHaveFocus();
});

test('a wider band shows more operations', async () => {
  const drawAnew = draw(<Band width={200} />);
  await expect.element(button('出品')).toBeVisible();
  await expect.element(button('価格変更')).not.toBeInTheDocument();
  drawAnew(<Band width={800} />);
  await expect.element(button('ゴミ箱')).toBeVisible();
  await expect.element(others).not.toBeInTheDocument();
});

test('Escape and a press elsewhere close the menu of the band', async () => {
  draw(<Band width={300} />);
  const menu = page.getByRole('group', { name: 'その他の操作' });
  await others.click();
  await userEvent.tab();
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(others).toHaveFocus();
  await others.click();
  await expect.element(menu).toBeVisible();
  await userEvent.click(document.body, { position: { x: 900, y: 600 } });
  await expect.element(menu).not.toBeInTheDocument();
});

test('a double click opens a menu and does not close it again', async () => {
  draw(
    <>
      <Band width={300} />
      <MoreOperationsMenu title="出品の操作" operations={[{ label: '複製', onSelect: change }]} />
    </>,
  );
  await others.dblClick({ delay: 50 });
  await expect.element(page.getByRole('group', { name: 'その他の操作' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await button('出品の操作').dblClick({ delay: 50 });
  await expect.element(page.getByRole('menu', { name: '出品の操作' })).toBeVisible();
});

test.each([375, 1280])('at %i px a chosen line finds its menu closed', async (width) => {
  await page.viewport(width, 800);
  const isMenuOpen = () => page.getByRole('button', { expanded: true }).query() !== null;
  const choose = vi.fn(isMenuOpen);
  draw(
    <MoreOperationsMenu
      title="出品の操作"
      operations={[
        { label: '紐付け直す', onSelect: () => {} },
        { label: '取り下げる', onSelect: choose },
      ]}
    />,
  );
  await page.getByRole('button', { name: '出品の操作' }).click();
  if (width === 1280) await userEvent.keyboard('{ArrowDown}{Enter}');
  else await button('取り下げる').click();
  await expect.poll(() => choose.mock.results).toEqual([{ type: 'return', value: false }]);
  await expect.element(page.getByRole('button', { name: '出品の操作' })).toHaveFocus();
});

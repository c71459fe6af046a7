import { useState } from 'react';
import { Route, Routes, useLocation, useNavigate } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useConfirmedLeaving } from './confirmedLeaving.ts';
import { LinkConfirmingLeaving } from './LinkConfirmingLeaving.tsx';
import { UnsavedWorkKind } from './leavingConfirmation.ts';
import { UnsavedWorkProvider, useReportUnsavedWork } from './unsavedWork.tsx';

function Editor() {
  useReportUnsavedWork(UnsavedWorkKind.SETTINGS_INPUT, true);
  return (
    <>
      <LinkConfirmingLeaving to="/">この画面</LinkConfirmingLeaving>
      <LinkConfirmingLeaving to="/sales" returnPath="/?focus=price">
        売却
      </LinkConfirmingLeaving>
    </>
  );
}

function OpenedPath() {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => navigate(-1)}>
      {pathname + search}
    </button>
  );
}

const openedPath = () => page.getByRole('button', { name: /^\// }).element().textContent;

beforeEach(async () => {
  await page.viewport(1280, 800);
  draw(
    <UnsavedWorkProvider ask={askConfirmation}>
      <OpenedPath />
      <Routes>
        <Route index element={<Editor />} />
        <Route
          path="sales"
          element={<LinkConfirmingLeaving to="/products">商品一覧</LinkConfirmingLeaving>}
        />
        <Route path="*" element={null} />
      </Routes>
      <ConfirmDialogHost />
    </UnsavedWorkProvider>,
  );
});

test('a link asks while there is unsaved work, and the seller may stay', async () => {
  await page.getByRole('link', { name: '売却' }).click();
  await page
    .getByRole('dialog', { name: '保存していない変更があります' })
    .getByText('やめる')
    .click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(openedPath()).toBe('/');

  await page.getByRole('link', { name: 'この画面' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('once left, nothing is asked any more, and going back leads to the return path', async () => {
  await page.getByRole('link', { name: '売却' }).click();
  await page.getByRole('button', { name: '移動する' }).click();
  await expect.poll(openedPath).toBe('/sales');
  await page.getByRole('link', { name: '商品一覧' }).click();
  await expect.poll(openedPath).toBe('/products');

  for (const path of ['/sales', '/?focus=price']) {
    await page.getByRole('button', { name: /^\// }).click();
    await expect.poll(openedPath).toBe(path);
  }
});

const drawWayOut = vi.fn();

function WayOut() {
  useConfirmedLeaving();
  drawWayOut();
  return null;
}

function TypedWork() {
  const [text, setText] = useState('');
  useReportUnsavedWork(UnsavedWorkKind.SETTINGS_INPUT, text !== '');
  return <input value={text} onChange={({ target }) => setText(target.value)} />;
}

test('the first key of unsaved work draws no way out anew', async () => {
  draw(
    <UnsavedWorkProvider ask={askConfirmation}>
      <WayOut />
      <TypedWork />
    </UnsavedWorkProvider>,
  );
  await expect.element(page.getByRole('textbox')).toBeVisible();
  drawWayOut.mockClear();
  await page.getByRole('textbox').fill('靴');
  await expect.element(page.getByRole('textbox')).toHaveValue('靴');
  expect(drawWayOut).not.toHaveBeenCalled();
});

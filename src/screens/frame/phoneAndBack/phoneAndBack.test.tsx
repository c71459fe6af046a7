import { type ReactNode, useState } from 'react';
import { useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenBackButton } from '#screens/kit/layouts/ScreenBackButton.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import {
  UnsavedWorkProvider,
  useReportUnsavedWork,
} from '#screens/navigation/leaving/unsavedWork.tsx';
import { ScreenBackButtonLook } from '#screens/navigation/screenBackPolicy.ts';
import { ScreenTopBarSharingProvider } from '#screens/navigation/screenTopBarSharing.tsx';
import { UNCONNECTED_SELVIO_APP_SCREEN_HOST } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import { FRAMED_SCREENS } from '../framedScreens/framedScreens.tsx';
import { MenuNavigationListener } from './MenuNavigationListener.tsx';
import { PhoneScreenTabs } from './PhoneScreenTabs.tsx';
import { ScreenBackShortcuts } from './ScreenBackShortcuts.tsx';

const openedPath = page.getByRole('status');
const dialog = page.getByRole('dialog', { name: '保存していない変更があります' });
const logOut = vi.fn();
let openFromMenu: (screenPath: string) => void;

beforeEach(async () => {
  await page.viewport(375, 800);
});

test('a screen without a tab opens from the sheet, which is closed before anything is asked', async () => {
  draw(<Frame />);
  await page.getByRole('link', { name: '通知' }).click();
  await expect.element(openedPath).toHaveTextContent('/screens/notifications');
  await page.getByRole('checkbox').click();

  const more = page.getByRole('button', { name: 'その他' });
  await more.click();
  await page.getByRole('link', { name: '取り込み' }).click();
  await expect.element(page.getByRole('dialog', { name: 'その他' })).not.toBeInTheDocument();
  await dialog.getByRole('button', { name: '移動する' }).click();
  await expect.element(openedPath).toHaveTextContent('/screens/imports');
  await expect.element(more).toHaveAttribute('aria-current', 'page');
  await expect
    .element(page.getByRole('link', { name: '通知' }))
    .not.toHaveAttribute('aria-current');

  await more.click();
  // Not on the logout, which is the first of its buttons.
  await expect.element(page.getByRole('heading', { name: 'その他' })).toHaveFocus();
  await page.getByRole('button', { name: 'ログアウト' }).click();
  await expect.poll(() => logOut).toHaveBeenCalledOnce();
  await expect.element(more).toHaveFocus();
});

test('going back leads to the parent at first, then a step back, and never two at once', async () => {
  draw(
    <Frame>
      <ScreenBackButton parentScreenPath="/parent" look={ScreenBackButtonLook.TOP_BAND} />
    </Frame>,
  );
  const back = page.getByRole('button', { name: '戻る' });
  await back.click();
  await expect.element(openedPath).toHaveTextContent('/parent');
  await page.getByRole('link', { name: '通知' }).click();
  await page.getByRole('link', { name: '会計' }).click();
  await back.dblClick();
  await expect.element(openedPath).toHaveTextContent('/screens/notifications');
});

test('the shortcut presses the button that was placed last, but not from a text or a window', async () => {
  const buttons = (paths: readonly string[]) => (
    <Frame>
      {paths.map((path) => (
        <ScreenBackButton
          key={path}
          parentScreenPath={path}
          look={ScreenBackButtonLook.HEADING_BAND}
        />
      ))}
      <div role="dialog" aria-label="窓">
        <button type="button">送る</button>
      </div>
    </Frame>
  );
  const drawAnew = draw(buttons(['/first', '/second']));
  drawAnew(buttons(['/first']));
  drawAnew(buttons(['/third', '/first']));
  for (const control of [page.getByRole('textbox'), page.getByRole('button', { name: '送る' })]) {
    await control.click();
    await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
    await expect.element(openedPath).toHaveTextContent('/');
  }
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Alt>}{Shift>}{ArrowLeft}{/Shift}{/Alt}');
  await expect.element(openedPath).toHaveTextContent('/');
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.element(openedPath).toHaveTextContent('/third');
});

test('the menu asks before it leads away from unsaved work', async () => {
  draw(<Frame />);
  await page.getByRole('checkbox').click();
  openFromMenu('/screens/contact');
  await dialog.getByRole('button', { name: 'やめる' }).click();
  await expect.element(openedPath).toHaveTextContent('/');
  openFromMenu('/screens/contact');
  await dialog.getByRole('button', { name: '移動する' }).click();
  await expect.element(openedPath).toHaveTextContent('/screens/contact');
});

const HOST = {
  ...UNCONNECTED_SELVIO_APP_SCREEN_HOST,
  menuNavigation: {
    onMenuNavigate: (listener: (screenPath: string) => void) => {
      openFromMenu = listener;
      return () => {};
    },
  },
};

function Frame({ children }: { readonly children?: ReactNode }) {
  return (
    <ScreenHostProvider screenHost={HOST}>
      <ScreenTopBarSharingProvider isNarrowFrameWidth logout={{ logOut, isLoggingOut: false }}>
        <UnsavedWorkProvider ask={askConfirmation}>
          <ScreenBackShortcuts>
            <OpenedScreen key={useLocation().pathname} />
            {children}
            <MenuNavigationListener />
            <PhoneScreenTabs framedScreens={FRAMED_SCREENS} renderSubLines={() => null} />
          </ScreenBackShortcuts>
        </UnsavedWorkProvider>
      </ScreenTopBarSharingProvider>
      <ConfirmDialogHost />
    </ScreenHostProvider>
  );
}

function OpenedScreen() {
  const { pathname } = useLocation();
  const [hasUnsavedWork, setHasUnsavedWork] = useState(false);
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, hasUnsavedWork);
  return (
    <>
      <p role="status">{pathname}</p>
      <input type="text" aria-label="商品名" />
      <input type="checkbox" aria-label="変更" onChange={() => setHasUnsavedWork(true)} />
    </>
  );
}

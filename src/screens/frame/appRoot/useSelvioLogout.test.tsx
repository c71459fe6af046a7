import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { photoPostingSessionOf } from '#screens/product/photoPosting/photoPostingSessions.ts';
import { photoPostingAtLogoutOf } from './photoPostingAtLogout.ts';
import { useSelvioLogout } from './useSelvioLogout.ts';
import { WindowOverlays } from './WindowOverlays.tsx';

test('the window restarts also when a marketplace login is left, and tells of it afterwards', async () => {
  const restartMainWindow = vi.fn();
  const endSelvioLogin = vi.fn();
  const drawAnew = draw(
    <Logout
      restartMainWindow={restartMainWindow}
      logoutPorts={{
        executorWindowForLogin: null,
        platformLogoutPort: {
          logOutOfPlatform: async (platformCode) => ({
            kind: platformCode === 'RAKUMA' ? 'CLEARING_FAILED' : 'LOGGED_OUT',
          }),
        },
        selvioLoginEnding: { forgetRefreshToken: () => {}, endSelvioLogin },
      }}
    />,
  );
  await page.getByRole('button', { name: '終える' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'ログアウト' }).click();
  await expect.poll(() => restartMainWindow).toHaveBeenCalledOnce();
  expect(endSelvioLogin).toHaveBeenCalledOnce();

  drawAnew(<WindowOverlays />);
  await expect
    .element(page.getByText(/^ラクマのログイン情報を消せませんでした。.*E-SCREEN-271$/))
    .toBeVisible();
});

test('the question names what another tab would lose', async () => {
  const otherTab = photoPostingSessionOf({});
  otherTab.startPosting('of another tab');
  onTestFinished(() => otherTab.finishPosting('of another tab'));
  draw(
    <Logout
      restartMainWindow={() => {}}
      logoutPorts={{
        executorWindowForLogin: null,
        platformLogoutPort: null,
        selvioLoginEnding: { forgetRefreshToken: () => {}, endSelvioLogin: () => {} },
      }}
      photoPostingProgress={photoPostingAtLogoutOf({})}
    />,
  );
  await page.getByRole('button', { name: '終える' }).click();
  await expect.element(page.getByRole('dialog')).toMatchTextContent(/残りの商品は作成されません。/);
});

function Logout(
  inputs: Pick<
    Parameters<typeof useSelvioLogout>[0],
    'logoutPorts' | 'restartMainWindow' | 'photoPostingProgress'
  >,
) {
  const { logOut } = useSelvioLogout({
    ...inputs,
    savingAccounts: { flush: async () => true },
    platformCodes: ['MERCARI', 'RAKUMA'],
    declaredPlatforms: [{ platformCode: 'RAKUMA', platformName: 'ラクマ' }],
  });
  return (
    <>
      <button type="button" onClick={logOut}>
        終える
      </button>
      <WindowOverlays />
    </>
  );
}

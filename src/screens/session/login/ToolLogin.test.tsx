import axe from 'axe-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { createUpdateRequiredStore } from '#screens/session/updateRequiredStore.ts';
import type { SelvioCredentials, SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { ToolLogin } from './ToolLogin.tsx';

const NO_ANSWER = {
  ok: false,
  httpStatus: null,
  answerBody: null,
  isNetworkFailure: true,
} as const;

const selvioLogin = vi.fn<(credentials: SelvioCredentials) => Promise<SelvioLoginAnswer>>();
const mailAddress = page.getByLabelText('メールアドレス');
const password = page.getByLabelText('パスワード');
const problem = page.getByRole('alert');

beforeEach(() => {
  vi.stubGlobal('selvioBridge', { selvioLogin });
});

afterEach(() => {
  vi.unstubAllGlobals();
  selvioLogin.mockReset();
});

test('logs in by keyboard alone, once, and keeps the tokens', async () => {
  const answer = Promise.withResolvers<SelvioLoginAnswer>();
  selvioLogin.mockReturnValue(answer.promise);
  draw(<ToolLogin />);
  expect((await axe.run(document)).violations).toEqual([]);

  await userEvent.keyboard('seller@selvio.example{Tab}secret{Enter}{Enter}');
  await expect.element(page.getByRole('button')).toHaveTextContent('ログインしています…');
  expect(selvioLogin.mock.calls).toEqual([
    [{ username: 'seller@selvio.example', password: 'secret' }],
  ]);
  answer.resolve({ ok: true, accessToken: 'access', refreshToken: 'refresh' });
  await expect
    .poll(() => ({ ...localStorage }))
    .toEqual({
      access_token: 'access',
      refresh_token: 'refresh',
    });
});

test.each([
  { httpStatus: 400, text: 'メールアドレスかパスワードが違います。' },
  { httpStatus: 401, text: 'メールアドレスかパスワードが違います。' },
  {
    httpStatus: 426,
    text: 'Selvio の更新が必要です。新しいバージョンに更新してからログインしてください。',
  },
  {
    httpStatus: 503,
    answerBody: { code: 'maintenance' },
    text: 'ただいまメンテナンス中です。終わってから、再度お試しください。',
  },
  { httpStatus: 429, text: 'ログインできませんでした。時間をおいてから、再度お試しください。' },
  {
    httpStatus: 502,
    text: 'Selvio のサーバにつながりませんでした。時間をおいてから、再度お試しください。',
  },
])(
  'says why a login answered $httpStatus failed, and takes another',
  async ({ text, ...answer }) => {
    selvioLogin.mockResolvedValue({ ...NO_ANSWER, ...answer });
    draw(<ToolLogin updateRequired={createUpdateRequiredStore(() => 0)} />);
    await mailAddress.fill('seller@selvio.example');
    await password.fill('wrong');
    await page.getByRole('button', { name: 'ログイン' }).click();
    await expect.element(problem).toHaveTextContent(text);
    await password.fill('another');
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => selvioLogin.mock.lastCall?.[0].password).toBe('another');
  },
);

test('a version that may not log in any more leads to the next one', async () => {
  const openExternal = vi.fn(async () => ({ ok: true }));
  vi.stubGlobal('selvioBridge', { selvioLogin, openExternal });
  const answerBody = { download_url: 'https://www.selvio.example/next/' };
  selvioLogin.mockResolvedValue({ ...NO_ANSWER, httpStatus: 426, answerBody });
  draw(<ToolLogin updateRequired={createUpdateRequiredStore(() => 0)} />);
  await mailAddress.fill('seller@selvio.example');
  await password.fill('secret');
  await userEvent.keyboard('{Enter}');
  await page.getByRole('button', { name: 'ダウンロードページを開く' }).click();
  expect(openExternal).toHaveBeenCalledWith(answerBody.download_url);
});

test('the next seller is let in once nothing works for the former one', async () => {
  const accessTokenOf = (userId: number) => `.${btoa(JSON.stringify({ user_id: userId }))}.`;
  localStorage.setItem('selvio.sellerId', '7');
  selvioLogin.mockResolvedValue({
    ok: true,
    accessToken: accessTokenOf(8),
    refreshToken: 'refresh',
  });
  const closeExecutorWindowForLogout = vi.fn(async () => 'DONE');
  closeExecutorWindowForLogout.mockRejectedValueOnce(new Error('The host is busy.'));
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('selvioBridge', {
    selvioLogin,
    executorWindowForSelvioLogin: {
      closeExecutorWindowForLogout,
      openExecutorWindowAfterLogin: async () => 'DONE',
    },
  });
  const restartMainWindow = vi.fn();
  draw(<ToolLogin restartMainWindow={restartMainWindow} />);
  await mailAddress.fill('next@selvio.example');
  await password.fill('secret');
  await userEvent.keyboard('{Enter}');
  await expect
    .element(problem)
    .toHaveTextContent(
      '前のアカウントの仕事を止められなかったため、ログインできませんでした。時間をおいてから、再度お試しください。',
    );
  expect({ ...localStorage }).toEqual({ 'selvio.sellerId': '7' });

  await userEvent.keyboard('{Enter}');
  await expect.poll(() => restartMainWindow).toHaveBeenCalledOnce();
  expect(closeExecutorWindowForLogout).toHaveBeenLastCalledWith({ shouldKeepCredentials: true });
  expect({ ...localStorage }).toEqual({
    'selvio.sellerId': '8',
    access_token: accessTokenOf(8),
    refresh_token: 'refresh',
  });
});

test.each([
  { typed: '', shown: 'stored@selvio.example' },
  { typed: 'new@selvio.example', shown: 'new@selvio.example' },
])('with "$typed" typed, the last login shows as "$shown"', async ({ shown, typed }) => {
  const stored = Promise.withResolvers<SelvioCredentials>();
  vi.stubGlobal('selvioBridge', { storedLoginCredentials: () => stored.promise });
  draw(<ToolLogin />);
  await mailAddress.fill(typed);
  stored.resolve({ username: 'stored@selvio.example', password: 'stored' });
  await stored.promise;
  await expect.element(mailAddress).toHaveValue(shown);
  await expect.element(password).toHaveValue(typed === '' ? 'stored' : '');
});

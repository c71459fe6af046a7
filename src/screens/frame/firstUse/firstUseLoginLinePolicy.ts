import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** How far the login that was opened from a line has come. */
export enum LoginWindowProgress {
  NOT_OPENED = 'NOT_OPENED',
  OPENED = 'OPENED',
  WAIT_LIMIT_PASSED = 'WAIT_LIMIT_PASSED',
}

export const LOGIN_WAIT_LIMIT_MILLISECONDS = 5 * 60 * 1000;

export enum PlatformLoginLineState {
  NOT_OPENED = 'NOT_OPENED',
  WAITING = 'WAITING',
  ACCOUNT_QUESTION_ASKED = 'ACCOUNT_QUESTION_ASKED',
  LOGGED_IN = 'LOGGED_IN',
  NOT_CONFIRMED = 'NOT_CONFIRMED',
}

type PlatformLoginLineFacts = {
  readonly isAccountInUse: boolean;
  readonly hasAskedAccountQuestion: boolean;
  readonly loginWindowProgress: LoginWindowProgress;
};

export function platformLoginLineStateOf({
  isAccountInUse,
  hasAskedAccountQuestion,
  loginWindowProgress,
}: PlatformLoginLineFacts): PlatformLoginLineState {
  if (isAccountInUse) return PlatformLoginLineState.LOGGED_IN;
  if (hasAskedAccountQuestion) return PlatformLoginLineState.ACCOUNT_QUESTION_ASKED;
  return STATE_BY_PROGRESS[loginWindowProgress];
}

/** A login report may mean that the server took the account into use. */
export function shouldRereadSettingsOnLoginReport(
  lines: readonly PlatformLoginLineFacts[],
): boolean {
  return lines.some(
    (line) => !line.isAccountInUse && line.loginWindowProgress === LoginWindowProgress.OPENED,
  );
}

export function platformLoginLineGuideOf(state: PlatformLoginLineState): {
  readonly statusText: string | null;
  readonly notice: CustomerNotice | null;
} {
  switch (state) {
    case PlatformLoginLineState.NOT_OPENED:
    case PlatformLoginLineState.ACCOUNT_QUESTION_ASKED:
      return { statusText: null, notice: null };
    case PlatformLoginLineState.WAITING:
      return { statusText: 'ログイン待ち…', notice: null };
    case PlatformLoginLineState.LOGGED_IN:
      return { statusText: 'ログイン済み', notice: null };
    case PlatformLoginLineState.NOT_CONFIRMED:
      return { statusText: null, notice: LOGIN_NOT_CONFIRMED_NOTICE };
  }
}

const STATE_BY_PROGRESS: Readonly<Record<LoginWindowProgress, PlatformLoginLineState>> = {
  [LoginWindowProgress.NOT_OPENED]: PlatformLoginLineState.NOT_OPENED,
  [LoginWindowProgress.OPENED]: PlatformLoginLineState.WAITING,
  [LoginWindowProgress.WAIT_LIMIT_PASSED]: PlatformLoginLineState.NOT_CONFIRMED,
};

const LOGIN_NOT_CONFIRMED_NOTICE: CustomerNotice = {
  text: 'ログインを確認できませんでした。ログインの窓でログインを済ませてから、再度「ログイン」を押してください。',
  errorNumber: ScreenFrameErrorNumber.FIRST_USE_LOGIN_NOT_CONFIRMED.number,
};

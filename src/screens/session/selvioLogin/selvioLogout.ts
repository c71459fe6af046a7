import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';

export type SelvioLogoutPorts = {
  readonly executorWindowForLogin: {
    readonly stopExecutorWindowForLogout: () => Promise<boolean>;
  } | null;
  readonly platformLogoutPort: {
    readonly logOutOfPlatform: (
      platformCode: string,
      isSellerLeaving: true,
    ) => Promise<{ readonly kind: string }>;
  } | null;
  readonly selvioLoginEnding: {
    /** Settles once the server takes the login no more, or can't be reached. */
    readonly forgetRefreshToken: () => unknown;
    readonly endSelvioLogin: () => void;
  };
  readonly saveTypedValues?: () => Promise<unknown>;
  readonly declinedAccountForgetting?: { readonly forgetDeclinedAccounts: () => void } | undefined;
  readonly startedPhotoPostingForgetting?:
    | { readonly forgetStartedPhotoPostings: () => void | Promise<void> }
    | undefined;
};

type SelvioLogoutResult = {
  readonly isExecutorWindowStopped: boolean;
  readonly unclearedPlatformCodes: readonly string[];
};

export type SelvioLogoutNotice = { readonly text: string; readonly errorNumber: string };

/**
 * Ends everything that works in the seller's name on this PC. Changes nothing while the executor cannot
 * be stopped, so that no marketplace work goes on for a seller who has left.
 */
export async function logOutOfSelvio(
  ports: SelvioLogoutPorts,
  platformCodes: readonly string[],
): Promise<SelvioLogoutResult> {
  if (!(await isExecutorWindowStopped(ports))) {
    return { isExecutorWindowStopped: false, unclearedPlatformCodes: [] };
  }
  // Selvio may end before the rest is done, with the PC for instance. Its next start must log nobody in.
  const ending = ports.selvioLoginEnding.forgetRefreshToken();
  const unclearedPlatformCodes: string[] = [];
  for (const platformCode of platformCodes) {
    if (!(await isPlatformCleared(ports, platformCode))) unclearedPlatformCodes.push(platformCode);
  }
  await goOnWhenFailing(
    () => ports.declinedAccountForgetting?.forgetDeclinedAccounts(),
    '追加しないと答えたアカウントを忘れる口が投げた（忘れずにログアウトを続ける）',
  );
  await goOnWhenFailing(
    () => ports.startedPhotoPostingForgetting?.forgetStartedPhotoPostings(),
    '始めた写真の投稿を忘れる口が投げた（忘れずにログアウトを続ける）',
  );
  // The seller may have typed on while the executor sent its last withdrawals.
  await goOnWhenFailing(
    async () => void (await ports.saveTypedValues?.()),
    '入力を保存する口が投げた（保存せずにログアウトを続ける）',
  );
  // The window is loaded anew after the logout, which would cut off the end of the login on the server.
  await goOnWhenFailing(
    async () => void (await ending),
    'サーバでのログインの終わりを待つ口が投げた（待たずにログアウトを続ける）',
  );
  ports.selvioLoginEnding.endSelvioLogin();
  return { isExecutorWindowStopped: true, unclearedPlatformCodes };
}

export function selvioLogoutConfirmation({
  hasPlatformLogins,
  hasPhotoPostingInProgress,
}: {
  /** A browser has none. */
  readonly hasPlatformLogins: boolean;
  readonly hasPhotoPostingInProgress: boolean;
}): Confirmation {
  const text = hasPlatformLogins
    ? 'この PC の Selvio と、すべてのフリマのログインを解除します。再度使うときは、Selvio と各フリマに再ログインしてください。この PC がメイン PC のときは、ログインするまで、売れてもほかのフリマから取り下げません。'
    : 'このブラウザの Selvio からログアウトします。PC の Selvio とフリマのログインは、そのまま残ります。';
  const photoPostingText =
    '写真からの商品の作成が途中です。ログアウトすると止まり、残りの商品は作成されません。';
  return {
    title: 'Selvio からログアウトしますか？',
    description: `${text}${hasPhotoPostingInProgress ? photoPostingText : ''}`,
    sections: [],
    confirmLabel: 'ログアウト',
  };
}

/** For the marketplaces whose login could not be cleared; null when there is none. */
export function selvioLogoutNoticeOf(platformNames: readonly string[]): SelvioLogoutNotice | null {
  if (platformNames.length === 0) return null;
  return {
    text: `${platformNames.join('・')}のログイン情報を消せませんでした。これらのフリマは前のアカウントのままログインが残っている可能性があります。`,
    errorNumber: ScreenFrameErrorNumber.SELVIO_LOGOUT_PLATFORM_LOGIN_LEFT.number,
  };
}

export function selvioLogoutNotStoppedNotice(): SelvioLogoutNotice {
  const { customerGuide, number } = ScreenFrameErrorNumber.SELVIO_LOGOUT_EXECUTOR_NOT_STOPPED;
  return { text: customerGuide, errorNumber: number };
}

async function isExecutorWindowStopped(ports: SelvioLogoutPorts): Promise<boolean> {
  if (!ports.executorWindowForLogin) return true;
  try {
    return await ports.executorWindowForLogin.stopExecutorWindowForLogout();
  } catch (failure) {
    logFailure('実行器の窓を止めて閉じる口が投げた（ログアウトしない）', failure);
    return false;
  }
}

async function isPlatformCleared(ports: SelvioLogoutPorts, platformCode: string): Promise<boolean> {
  try {
    const outcome = await ports.platformLogoutPort?.logOutOfPlatform(platformCode, true);
    return outcome?.kind === 'LOGGED_OUT';
  } catch (failure) {
    logFailure(
      `フリマ ${platformCode} のログインを消す口が投げた（消せなかったとして残りを消す）`,
      failure,
    );
    return false;
  }
}

async function goOnWhenFailing(
  step: () => void | Promise<void>,
  failureText: string,
): Promise<void> {
  try {
    await step();
  } catch (failure) {
    logFailure(failureText, failure);
  }
}

function logFailure(text: string, failure: unknown): void {
  console.error(`[selvioLogout] logOutOfSelvio: ${text}`, failure);
}

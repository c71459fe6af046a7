import { toast } from 'sonner';
import { tryGetPlatform } from '#screens/kit/platforms/registry.ts';
import { errorMessage } from '#shared/errors/failureTexts.ts';
import type { HostAnswer, PlatformLoginRequest } from '#shared/windowBridge/bridgeRecords.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { reportError } from '../reportError.ts';

/** Tells the seller itself when the window doesn't open. */
export async function openPlatformLoginWindow(
  platformKey: string,
  loginUrl: PlatformLoginRequest['loginUrl'],
): Promise<HostAnswer> {
  const { platformSessionOpenLogin } = windowBridge();
  if (!platformSessionOpenLogin) {
    return tellNotOpened(
      platformKey,
      'platformSessionOpenLogin is unavailable',
      'アプリの内部モジュールが読み込まれていません。アプリを再起動してください。',
    );
  }
  try {
    const answer = await platformSessionOpenLogin({ platformKey, loginUrl });
    if (answer.ok) return answer;
    return tellNotOpened(
      platformKey,
      answer.error || 'open-login-window failed',
      answer.error || 'ウィンドウを開けませんでした。アプリを再起動してください。',
    );
  } catch (failure) {
    return tellNotOpened(
      platformKey,
      failure,
      'ログイン画面の起動に失敗しました。アプリを再起動してください。',
    );
  }
}

function tellNotOpened(platformKey: string, failure: unknown, sellerText: string): HostAnswer {
  toast.error(`${displayNameOf(platformKey)}のログイン画面を開けませんでした`, {
    description: sellerText,
  });
  reportError({
    platformKey,
    op: 'open_login_window',
    error: failure,
    context: { message: sellerText },
  });
  return { ok: false, error: errorMessage(failure) };
}

function displayNameOf(platformKey: string): string {
  return tryGetPlatform(platformKey)?.displayName ?? platformKey;
}

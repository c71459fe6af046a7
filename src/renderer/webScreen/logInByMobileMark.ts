import {
  takeMobileLoginMark,
  webScreenPathAfterMobileLogin,
} from '#screens/frame/webScreen/mobileLogin.ts';
import { storeTokens } from '#screens/session/selvioSession/storedTokens.ts';

/** A phone that has read a QR code is logged in by it. With an old code it comes to the login screen. */
export async function logInByMobileMark(): Promise<void> {
  const { hash, pathname, search } = location;
  const replaceAddress = (path: string) => history.replaceState(null, '', path);
  const login = takeMobileLoginMark({ hash, pathname, search, replaceAddress });
  if (!login) return;
  const response = await fetch('/api/mobile-login/', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ mark: login.mark }),
  }).catch(() => null);
  const answer = response?.ok ? await response.json() : null;
  if (answer) storeTokens({ accessToken: answer.access, refreshToken: answer.refresh });
  replaceAddress(webScreenPathAfterMobileLogin(answer?.product_id ?? null, login.qrPurpose));
}

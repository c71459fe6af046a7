import { createRoot } from 'react-dom/client';
import {
  takeMobileLoginMark,
  webScreenPathAfterMobileLogin,
} from '#screens/frame/webScreen/mobileLogin.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { QrCodeFailure } from '#screens/session/login/qrCodeFailure.ts';
import { SELLER_ID_STORAGE_NAME } from '#screens/session/selvioLogin/selvioLogin.ts';
import { WINDOW_SELVIO_LOGIN_ENDING } from '#screens/session/selvioLoginEnding.ts';
import { sellerIdOfToken } from '#screens/session/selvioSession/jwtReading.ts';
import { storeTokens } from '#screens/session/selvioSession/storedTokens.ts';
import { TOKEN_TIME_LIMIT_MILLISECONDS } from './browserBridge.ts';

/** A phone that has read a QR code is logged in by it. Gives why the code did not do. */
export async function logInByMobileMark(): Promise<QrCodeFailure | null> {
  const { hash, pathname, search } = location;
  const replaceAddress = (path: string) => history.replaceState(null, '', path);
  const login = takeMobileLoginMark({ hash, pathname, search, replaceAddress });
  if (!login) return null;
  const answer = (await sendMark(login.mark)) ?? (await sendMark(login.mark));
  const isTaken = answer?.access && (isOfLoggedInSeller(answer.access) || (await askToSwitch()));
  if (isTaken) storeTokens({ accessToken: answer.access, refreshToken: answer.refresh });
  const productId = isTaken ? (answer.product_id ?? null) : null;
  replaceAddress(webScreenPathAfterMobileLogin(productId, login.qrPurpose));
  if (!answer) return QrCodeFailure.NOT_ANSWERED;
  return answer.access ? null : QrCodeFailure.REFUSED;
}

/** Null when the line goes down, or something on the way has given another answer. */
async function sendMark(mark: string) {
  try {
    const response = await fetch('/api/mobile-login/', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ mark }),
      signal: AbortSignal.timeout(TOKEN_TIME_LIMIT_MILLISECONDS),
    });
    return response.status < 500 ? await response.json() : null;
  } catch {
    return null;
  }
}

/** Also true where nobody is logged in. A login that has run out is still its seller's. */
function isOfLoggedInSeller(accessToken: string): boolean {
  const sellerId = localStorage.getItem(SELLER_ID_STORAGE_NAME);
  return sellerId === null || sellerId === sellerIdOfToken(accessToken);
}

/** A stranger may have sent the code, and would get all that the seller makes from then on. */
async function askToSwitch(): Promise<boolean> {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  root.render(<ConfirmDialogHost />);
  const isConfirmed = await askConfirmation({
    title: '別のアカウントに切り替えますか？',
    description:
      'このコードは、別の Selvio アカウントのものです。切り替えると、今のアカウントからログアウトします。',
    sections: [],
    confirmLabel: '切り替える',
  });
  root.unmount();
  place.remove();
  // A login that is only replaced goes on for whoever reads the browser's files.
  if (isConfirmed) void WINDOW_SELVIO_LOGIN_ENDING.forgetRefreshToken();
  return isConfirmed;
}

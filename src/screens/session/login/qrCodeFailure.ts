/** Why a phone that has read a QR code is not logged in. */
export enum QrCodeFailure {
  REFUSED = 'refused',
  NOT_ANSWERED = 'not-answered',
}

const QUERY_NAME = 'qr-code';

const SHOW_AGAIN_TEXT = 'PC の「スマホで開く」でもう一度表示してください。';

const TEXTS: Readonly<Record<QrCodeFailure, string>> = {
  [QrCodeFailure.REFUSED]: `この QR コードは使用済みか、期限切れです。${SHOW_AGAIN_TEXT}`,
  [QrCodeFailure.NOT_ANSWERED]: `通信が切れたため、QR コードでログインできませんでした。${SHOW_AGAIN_TEXT}`,
};

/** Stands in the address of the login screen, which the phone opens instead. */
export function queryOfQrCodeFailure(failure: QrCodeFailure | null): string {
  return failure === null ? '' : `?${new URLSearchParams({ [QUERY_NAME]: failure })}`;
}

export function qrCodeFailureTextOf(search: string): string | null {
  const stated = new URLSearchParams(search).get(QUERY_NAME);
  const failure = Object.values(QrCodeFailure).find((one) => one === stated);
  return failure ? TEXTS[failure] : null;
}

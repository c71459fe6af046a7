import type { CustomerNotice } from './failureNotice.ts';

/** Why the main window's screens have no connection to the server. */
export enum ListingScreenDisconnectionCause {
  SERVER_BASE_URL_NOT_SET = 'SERVER_BASE_URL_NOT_SET',
  SERVER_BASE_URL_MALFORMED = 'SERVER_BASE_URL_MALFORMED',
  SERVER_CONTRACT_NOT_DECLARED = 'SERVER_CONTRACT_NOT_DECLARED',
}

export type ListingScreenDisconnection = {
  readonly cause: ListingScreenDisconnectionCause;
  readonly errorNumber: string;
};

export function noticeOfListingScreenDisconnection({
  cause,
  errorNumber,
}: ListingScreenDisconnection): CustomerNotice {
  return { text: TEXT_BY_CAUSE[cause], errorNumber };
}

// Only development builds can have these causes.
const TEXT_BY_CAUSE = {
  [ListingScreenDisconnectionCause.SERVER_BASE_URL_NOT_SET]:
    '接続先が決まっていません（開発版。SELVIO_API_BASE_URL に終着点のサーバの URL を付けて起動してください）。',
  [ListingScreenDisconnectionCause.SERVER_BASE_URL_MALFORMED]:
    '接続先の形が正しくありません（開発版。SELVIO_API_BASE_URL を http:// か https:// で始まる URL にしてください）。',
  [ListingScreenDisconnectionCause.SERVER_CONTRACT_NOT_DECLARED]:
    '接続先のサーバが終着点の約束の版を名乗らないため、つなぎません（開発版。SELVIO_API_BASE_URL に終着点のサーバの URL を付けて起動してください）。',
};

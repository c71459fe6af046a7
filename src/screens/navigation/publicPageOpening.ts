import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

export const PUBLIC_PAGE_NOT_OPENED_NOTICE_TEXT =
  '頁を開けませんでした。再度押しても開けないときは、Selvio を開き直してください。';

// The window's own refusals. The host process adds its reasons to them.
export const OPENER_ABSENT_REFUSAL_CODE = 'OPENER_ABSENT';
export const OPENER_THREW_REFUSAL_CODE = 'OPENER_THREW';

export type PublicPageNotOpened = {
  readonly isOpened: false;
  readonly notice: CustomerNotice;
  readonly failureReport: {
    readonly operationName: string;
    readonly description: string;
    /** Never the whole address: it may tell whom the seller deals with. */
    readonly details: { readonly refusalCode: string | null; readonly urlHost: string | null };
  };
};

/** Opens pages in the system's browser. The host process takes https addresses of known hosts only. */
export type PublicPageOpener = {
  readonly openPublicPage: (
    address: string,
    onNotOpened?: (notice: CustomerNotice) => void,
  ) => void;
};

export type PublicPageOpening = { readonly isOpened: true } | PublicPageNotOpened;

export function publicPageOpeningOf(
  address: string,
  answer: { readonly ok: boolean; readonly error?: unknown },
): PublicPageOpening {
  if (answer.ok) return { isOpened: true };
  return publicPageNotOpenedWith(address, typeof answer.error === 'string' ? answer.error : null);
}

export function publicPageNotOpenedWith(
  address: string,
  refusalCode: string | null,
): PublicPageNotOpened {
  return {
    isOpened: false,
    notice: {
      text: PUBLIC_PAGE_NOT_OPENED_NOTICE_TEXT,
      errorNumber: ScreenFrameErrorNumber.PUBLIC_PAGE_NOT_OPENED.number,
    },
    failureReport: {
      operationName: 'open_public_page',
      description: `外の頁を開けなかった（断りの印 ${refusalCode ?? '無し'}）`,
      details: { refusalCode, urlHost: URL.parse(address)?.host ?? null },
    },
  };
}

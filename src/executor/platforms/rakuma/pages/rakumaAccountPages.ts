import type { SessionAccount } from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { htmlPageRequestOf } from './rakumaPublicItemPage.ts';

export function myPageRequestOf(): PlatformRequest {
  return htmlPageRequestOf(RakumaEndpoint.MYPAGE, `${marketplaceOrigins().rakumaWeb}/mypage`);
}

export function topPageRequestOf(): PlatformRequest {
  return htmlPageRequestOf(RakumaEndpoint.TOP_PAGE, `${marketplaceOrigins().rakumaWeb}/`);
}

/** Every form that is sent needs the token of a page. */
export function csrfTokenOf(html: string): string | null {
  const tag = htmlPageOf(html).querySelector('meta[name="csrf-token" i]');
  return tag?.getAttribute('content') || null;
}

export function sessionAccountOf(html: string): SessionAccount | null {
  const externalAccountId = /"eventData"\s*:\s*\{\s*"user_id"\s*:\s*"(\d+)"/.exec(html)?.[1];
  const userIcon = htmlPageOf(html).querySelector('div.user-item img.img-user-icon');
  const displayName = userIcon?.getAttribute('alt');
  return externalAccountId && displayName ? { externalAccountId, displayName } : null;
}

export function itemDeletionRequestOf(urlId: string, csrfToken: string): PlatformRequest {
  const path = `/item/${encodeURIComponent(urlId)}`;
  return deletionRequestOf(RakumaEndpoint.ITEM_DELETION, path, csrfToken);
}

export function draftDeletionRequestOf(draftUrlId: string, csrfToken: string): PlatformRequest {
  const path = `/drafts/${encodeURIComponent(draftUrlId)}`;
  return deletionRequestOf(RakumaEndpoint.DRAFT_DELETION, path, csrfToken);
}

function deletionRequestOf(
  endpoint: RakumaEndpoint,
  path: string,
  csrfToken: string,
): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint,
    method: PlatformRequestMethod.POST,
    url: `${marketplaceOrigins().rakumaWeb}${path}`,
    headers: {
      'x-csrf-token': csrfToken,
      'x-requested-with': 'XMLHttpRequest',
      accept: 'text/html, application/xhtml+xml, */*',
    },
    body: {
      kind: PlatformRequestBodyKind.FORM_FIELDS,
      formFields: [
        { fieldName: '_method', fieldText: 'delete' },
        { fieldName: 'authenticity_token', fieldText: csrfToken },
      ],
    },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 20_000,
  };
}

/** Only the redirect tells a deletion that was done. */
export function isItemDeletionAccepted(
  httpStatus: number,
  redirectLocation: string | null,
): boolean {
  const accepted = ['/sell', `${marketplaceOrigins().rakumaWeb}/sell`];
  return isRedirect(httpStatus) && accepted.includes(redirectLocation ?? '');
}

export function isDraftDeletionAccepted(
  httpStatus: number,
  redirectLocation: string | null,
): boolean {
  const accepted = `${marketplaceOrigins().rakumaWeb}/draft#after-selling`;
  return isRedirect(httpStatus) && redirectLocation === accepted;
}

function isRedirect(httpStatus: number): boolean {
  return httpStatus >= 300 && httpStatus <= 399;
}

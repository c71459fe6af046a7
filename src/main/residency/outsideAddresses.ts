import { setTimeout as wait } from 'node:timers/promises';
import { shell } from 'electron';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { HostAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { hostLog } from '../hostLog.ts';
import { sendHostHttpRequest } from '../httpRequest.ts';
import { answerWindowRequest } from '../windowChannels.ts';
import {
  addressForLog,
  decideExternalOpening,
  decideImageFetching,
  decideNewWindowOpening,
} from './outsideAddressPolicy.ts';

const IMAGE_FETCH_TRIES = 3;
const IMAGE_FETCH_REST_MILLISECONDS = 1500;
const IMAGE_FETCH_TIMEOUT_MILLISECONDS = 30_000;
const MAX_IMAGE_REDIRECTS = 5;

/** The origins are Selvio's own and the marketplaces'. */
export function registerOutsideAddresses(configuredOrigins: readonly string[]): void {
  const allowedHosts = configuredOrigins.map((origin) => new URL(origin).hostname);
  answerWindowRequest(BRIDGE_MEMBERS.openExternal, (address) =>
    openExternal(address, allowedHosts),
  );
  answerWindowRequest(BRIDGE_MEMBERS.fetchImageBuffer, (address) =>
    fetchImage(address, configuredOrigins),
  );
}

/** A link to a new window opens in the system's browser. */
export async function openLinkToNewWindow(address: string): Promise<void> {
  const allowedAddress = decideNewWindowOpening(address);
  if (!allowedAddress) {
    hostLog.warn('[device] 新しい窓で開かない宛先', addressForLog(address));
    return;
  }
  await shell
    .openExternal(allowedAddress)
    .catch((failure) => hostLog.warn('[device] ブラウザで開けなかった', failure));
}

async function openExternal(
  address: unknown,
  allowedHosts: readonly string[],
): Promise<HostAnswer> {
  const decision = decideExternalOpening(address, allowedHosts);
  if (!decision.isAllowed) {
    hostLog.warn(`[device] ブラウザで開かない宛先（${decision.refusal}）`, addressForLog(address));
    return { ok: false, error: decision.refusal };
  }
  try {
    await shell.openExternal(decision.address);
    return { ok: true };
  } catch (failure) {
    hostLog.warn('[device] ブラウザで開けなかった', failure);
    return { ok: false, error: 'invalid_url' };
  }
}

async function fetchImage(address: unknown, configuredOrigins: readonly string[]) {
  for (let tries = 1; ; tries += 1) {
    const fetched = await fetchImageOnce(address, configuredOrigins);
    if (fetched.isFetched) return fetched.image;
    if (!fetched.isWorthAnotherTry || tries === IMAGE_FETCH_TRIES) throw fetched.failure;
    await wait(IMAGE_FETCH_REST_MILLISECONDS);
  }
}

type FetchedImage =
  | { readonly isFetched: true; readonly image: { data: string; contentType: string } }
  | { readonly isFetched: false; readonly failure: Error; readonly isWorthAnotherTry: boolean };

async function fetchImageOnce(
  value: unknown,
  configuredOrigins: readonly string[],
): Promise<FetchedImage> {
  let url = decideImageFetching(value, configuredOrigins);
  for (let redirects = 0; url && redirects <= MAX_IMAGE_REDIRECTS; redirects += 1) {
    const answer = await sendHostHttpRequest({
      method: 'GET',
      url,
      timeoutMilliseconds: IMAGE_FETCH_TIMEOUT_MILLISECONDS,
    });
    if (!answer.isAnswered) return failed(answer.failureText, true);
    const { httpStatus, headers, body } = answer;
    if (httpStatus >= 200 && httpStatus < 300) {
      const contentType = headers['content-type'] ?? 'application/octet-stream';
      return { isFetched: true, image: { data: body.toString('base64'), contentType } };
    }
    if (httpStatus < 300 || httpStatus >= 400 || !headers.location) {
      return failed(`HTTP ${httpStatus}`, true);
    }
    url = decideImageFetching(URL.parse(headers.location, url)?.href, configuredOrigins);
  }
  if (url) return failed('too many redirects', true);
  hostLog.warn('[device] 取りに行かない画像の宛先', addressForLog(value));
  return failed('image_address_not_allowed', false);
}

function failed(message: string, isWorthAnotherTry: boolean): FetchedImage {
  return { isFetched: false, failure: new Error(message), isWorthAnotherTry };
}

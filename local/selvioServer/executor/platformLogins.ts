import { z } from 'zod';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Notification, notify } from '../notifications/notify.ts';
import type { Attention } from '../products/attention.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import { type SellerState, type ServerState, sellerPart } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { isStopped, mainPcOf } from './mainPc.ts';

/**
 * The main PC reports a login every minute, also while the marketplace is in maintenance or wants no more
 * requests. A seller who is just logging in needs a few minutes.
 */
const MILLISECONDS_UNTIL_LOST = 7 * 60 * 1000;

const platformLoginsOf = sellerPart(
  'platformLogins',
  z.object({
    logins: z
      .array(
        z.object({
          platformAccountId: z.int(),
          /** From then on, silence counts: the last report, or a later start of the main PC. */
          awaitedSince: z.iso.datetime(),
          /** The main PC has started since, or the seller has logged in again. */
          backSince: z.iso.datetime().nullable().default(null),
          /** Of the notification that asks for the login. */
          notificationId: z.int().nullable().default(null),
        }),
      )
      .default([]),
  }),
);

export function takeLogin(seller: SellerState, platformAccountId: number, now: Date): void {
  const part = platformLoginsOf(seller);
  const earlier = part.logins.find((one) => one.platformAccountId === platformAccountId);
  const awaitedSince = now.toISOString();
  const backSince = earlier && isLost(earlier, now) ? awaitedSince : (earlier?.backSince ?? null);
  part.logins = [
    ...part.logins.filter((one) => one.platformAccountId !== platformAccountId),
    { platformAccountId, awaitedSince, backSince, notificationId: null },
  ];
}

/** A main PC that has just started, or woken, looks first where it is logged in. */
export function awaitLoginsAnew(seller: SellerState, now: Date): void {
  for (const login of platformLoginsOf(seller).logins) {
    login.awaitedSince = now.toISOString();
    login.backSince = login.awaitedSince;
  }
}

/** Since when an account is worked for without a longer pause. */
export function backSinceOf(
  seller: SellerState,
  { platformAccountId }: { readonly platformAccountId: number },
  now: Date,
): string {
  const { device } = mainPcOf(seller);
  // After a sleep the main PC may ask before it has told that it is there again.
  if (device && isStopped(device, now)) return now.toISOString();
  const { logins } = platformLoginsOf(seller);
  return logins.find((one) => one.platformAccountId === platformAccountId)?.backSince ?? '';
}

const isLost = ({ awaitedSince }: { readonly awaitedSince: string }, now: Date): boolean =>
  now.getTime() - Date.parse(awaitedSince) >= MILLISECONDS_UNTIL_LOST;

/**
 * Once for each login that is lost while something waits for it, however much that becomes. What is on sale
 * there waits too: without a login nobody sees that it has sold, and the others go on selling it.
 */
export function askForLostLogins(
  surroundings: {
    readonly now: Date;
    readonly seller: SellerState;
    readonly state: ServerState;
  },
  accountIdsWithTasks: ReadonlySet<number>,
): void {
  const { now, seller } = surroundings;
  const { device } = mainPcOf(seller);
  if (!device || isStopped(device, now)) return;
  const part = platformLoginsOf(seller);
  const accountIdsWithWork = new Set([...accountIdsWithTasks, ...accountIdsSelling(seller)]);
  const accounts = platformAccountsOf(seller).accounts.filter(
    ({ externalAccountId, releaseCause }) => externalAccountId !== null && releaseCause === null,
  );
  part.logins = accounts.map(({ platformAccountId, platformCode }) => {
    const login = part.logins.find((one) => one.platformAccountId === platformAccountId) ?? {
      platformAccountId,
      awaitedSince: now.toISOString(),
      backSince: null,
      notificationId: null,
    };
    if (!accountIdsWithWork.has(platformAccountId)) return { ...login, notificationId: null };
    if (!isLost(login, now) || login.notificationId !== null) return login;
    const asking = notify(surroundings, {
      kind: 'NOT_LOGGED_IN',
      title: `${PLATFORMS[platformCode].name}にログインしてください`,
      bodyTexts: ['ログインするまで、売れた商品の確認と取り下げ、出品が止まります。'],
      platformCode,
      platformAccountId,
    });
    return { ...login, notificationId: asking.notificationId };
  });
}

export function isLoginAwaited(
  seller: SellerState,
  { notificationId }: Pick<Notification, 'notificationId'>,
): boolean {
  return platformLoginsOf(seller).logins.some((one) => one.notificationId === notificationId);
}

/** The main PC is logged out there, and has something to do. */
export function isLoginLost(seller: SellerState, platformAccountId: number): boolean {
  return lostLoginsOf(seller).some((one) => one.platformAccountId === platformAccountId);
}

export function loginAttentionsOf(seller: SellerState): Attention[] {
  return lostLoginsOf(seller).map(({ platformAccountId }) => ({
    kind: 'WAITING_FOR_LOGIN',
    subject_id: platformAccountId,
    subject_kind: 'PLATFORM_ACCOUNT',
    platform_account_id: platformAccountId,
    warning_content_hash: null,
    is_failure_retryable: false,
  }));
}

function lostLoginsOf(seller: SellerState) {
  return platformLoginsOf(seller).logins.filter(({ notificationId }) => notificationId !== null);
}

/** A stopped page sells nothing, unless it is part of a bundle that a buyer has asked for. */
function accountIdsSelling(seller: SellerState): readonly number[] {
  return settled(seller).products.flatMap(({ listingSettings }) =>
    listingSettings
      .filter(({ pages }) =>
        pages.some(({ state, stopCause }) => state === 'OPEN' || stopCause === 'BUNDLE_ACCEPTED'),
      )
      .map(({ platformAccountId }) => platformAccountId),
  );
}

import type { Deed } from './deed.ts';

/** Nothing is done on any marketplace meanwhile. */
export const closeLaptop: Deed = (shop) => {
  const minutes = shop.random.between(3, 60);
  for (const pc of shop.pcs) pc.isAsleep = true;
  shop.troubleFor(minutes, () => {
    for (const pc of shop.pcs) pc.isAsleep = false;
  });
  return `for ${minutes} minutes`;
};

/** The other one hears of it at its next look. */
export const changeMainPc: Deed = (shop) => {
  const pc = shop.random.pick(shop.pcs);
  pc.becomeMainPc().catch((failure: unknown) => shop.fail(failure));
  return pc.deviceId;
};

/** What stands there goes on selling, and Selvio looks after it again once the account is back. */
export const giveAccountUp: Deed = (shop) => {
  const [account] = shop.accountsInUse.filter(() => shop.random.happens(0.5));
  if (!account) return null;
  const { externalAccountId, platformAccountId, platformCode } = account;
  const removed = shop.press('api/platform-accounts/remove/', {
    platform_account_id: Number(platformAccountId),
    confirmed_unsent_purchase_greeting_count: 0,
  });
  if (removed.isDone) {
    shop.codesGivenUp.add(platformCode);
    shop.troubleFor(shop.random.between(3, 60), () => {
      const { outcome } = shop.press('api/platform-accounts/add/', {
        platform_code: platformCode,
        external_account_id: externalAccountId,
        display_name: externalAccountId,
        reported_external_account_id: externalAccountId,
        answered_question: 'ADDITION',
      });
      shop.tell(`${platformCode} is back: ${outcome}`);
    });
  }
  return `${platformCode}: ${removed.outcome}`;
};

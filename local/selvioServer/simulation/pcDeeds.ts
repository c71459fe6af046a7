import type { Deed } from './deed.ts';

const MINUTE = 60_000;

/** Nothing is done on any marketplace meanwhile. */
export const closeLaptop: Deed = (shop) => {
  const minutes = shop.random.between(3, 60);
  for (const pc of shop.pcs) pc.isAsleep = true;
  shop.time.runAfter(minutes * MINUTE, () => shop.wakePcs());
  return `for ${minutes} minutes`;
};

/** The other one hears of it at its next look. */
export const changeMainPc: Deed = (shop) => {
  const pc = shop.random.pick(shop.pcs);
  pc.becomeMainPc().catch((failure: unknown) => shop.fail(failure));
  return pc.deviceId;
};

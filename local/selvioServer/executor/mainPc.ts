import { z } from 'zod';
import { refused } from '../routeAnswer.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';

const SECONDS_UNTIL_STOPPED = 90;

const mainPcRecord = z.object({
  deviceId: z.string(),
  deviceName: z.string(),
  lastContactedAt: z.iso.datetime(),
});

export type MainPc = z.infer<typeof mainPcRecord>;

/** The one PC that works on the marketplaces for the seller. */
export const mainPcOf = sellerPart(
  'mainPc',
  z.object({ device: mainPcRecord.nullable().default(null) }),
);

export function requireMainPc(seller: SellerState, deviceId: string): MainPc {
  const { device } = mainPcOf(seller);
  if (device?.deviceId === deviceId) return device;
  throw refused('OTHER_DEVICE_OPERATING', 'E-OPERATINGDEVICE-101');
}

/** It calls every 30 seconds. */
export function isStopped({ lastContactedAt }: MainPc, now: Date): boolean {
  return now.getTime() - new Date(lastContactedAt).getTime() >= SECONDS_UNTIL_STOPPED * 1000;
}

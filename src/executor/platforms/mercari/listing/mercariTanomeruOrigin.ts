import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import { mercariDeliverAddressesRequest } from '#executor/platforms/mercari/requests/mercariRequests.ts';
import type { OriginAddress } from './mercariListingCodes.ts';
import { readShippingOriginAddressChoice } from './mercariTanomeruShipping.ts';

/** Where Mercari collects the parcel. A listing keeps the address that it has. */
export async function readTanomeruOriginAddress(
  session: PlatformSession,
  listedOriginAddress: OriginAddress | null,
): Promise<PlatformCallOutcome<{ readonly originAddress: OriginAddress | null }>> {
  return listedOriginAddress
    ? { isSucceeded: true, succeededValue: { originAddress: listedOriginAddress } }
    : callMercari(session, mercariDeliverAddressesRequest(), readShippingOriginAddressChoice);
}

import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { accountInUseOf, platformAccountsOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState, ServerState } from '../sellerState.ts';
import { isStopped, mainPcOf } from './mainPc.ts';
import { awaitLoginsAnew, takeLogin } from './platformLogins.ts';

const otherDevice = { operating_device_name: z.string().nullable() };

export const mainPcRoutes: readonly Route[] = [
  route(
    'POST api/platform-operating-devices/',
    {
      body: { device_id: z.string(), device_name: z.string(), should_take_over: z.boolean() },
      refusal: otherDevice,
    },
    ({ body, now, seller }) => {
      const mainPc = mainPcOf(seller);
      const { device } = mainPc;
      const isOther = device !== null && device.deviceId !== body.device_id;
      if (isOther && !body.should_take_over) throw otherDeviceOperating(seller);
      // A PC that is at work already says so each time that the seller opens a product.
      if (!device || isOther || isStopped(device, now)) awaitLoginsAnew(seller, now);
      mainPc.device = {
        deviceId: body.device_id,
        deviceName: body.device_name,
        lastContactedAt: now.toISOString(),
      };
      return {};
    },
  ),

  route(
    'POST api/platform-operating-devices/register-contact/',
    { body: { device_id: z.string() }, refusal: otherDevice },
    ({ body, now, seller }) => {
      const { device } = mainPcOf(seller);
      if (device?.deviceId !== body.device_id) throw otherDeviceOperating(seller);
      if (isStopped(device, now)) awaitLoginsAnew(seller, now);
      device.lastContactedAt = now.toISOString();
      return {};
    },
  ),

  route(
    'POST api/login-reports/',
    {
      body: {
        reported_logins: z.array(
          z.strictObject({ platform_code: platformCode, external_account_id: z.string() }),
        ),
      },
      answer: {
        login_report_outcomes: z.array(
          z.strictObject({
            platform_code: platformCode,
            external_account_id: z.string(),
            outcome: z.enum([
              'REGISTERED',
              'PLATFORM_NOT_SELECTED',
              'OTHER_ACCOUNT_IN_USE',
              'IN_USE_BY_OTHER_SELLER',
              'ADDABLE',
            ]),
            platform_account_id: z.int().nullable(),
            in_use_display_name: z.string().nullable(),
          }),
        ),
      },
    },
    ({ body, now, seller, state }) => {
      for (const { external_account_id, platform_code } of body.reported_logins) {
        const account = accountInUseOf(seller, platform_code);
        if (account?.externalAccountId === external_account_id) {
          takeLogin(seller, account.platformAccountId, now);
        }
      }
      return {
        login_report_outcomes: body.reported_logins.map((login) => ({
          ...login,
          ...standingOf(state, seller, login),
        })),
      };
    },
  ),
];

function otherDeviceOperating(seller: SellerState) {
  return refused('OTHER_DEVICE_OPERATING', 'E-SIGNAL-001', {
    operating_device_name: mainPcOf(seller).device?.deviceName ?? null,
  });
}

type ReportedLogin = {
  readonly platform_code: z.infer<typeof platformCode>;
  readonly external_account_id: string;
};

/** How the account that a PC is logged in with stands with the seller. */
function standingOf(
  state: ServerState,
  seller: SellerState,
  { external_account_id, platform_code }: ReportedLogin,
) {
  const nobody = { platform_account_id: null, in_use_display_name: null };
  if (!sellerSettingsOf(seller).selectedPlatforms.includes(platform_code)) {
    return { outcome: 'PLATFORM_NOT_SELECTED' as const, ...nobody };
  }
  const account = accountInUseOf(seller, platform_code);
  if (account?.externalAccountId === external_account_id) {
    return {
      outcome: 'REGISTERED' as const,
      platform_account_id: account.platformAccountId,
      in_use_display_name: account.displayName,
    };
  }
  if (account && account.externalAccountId !== null) {
    return {
      outcome: 'OTHER_ACCOUNT_IN_USE' as const,
      platform_account_id: null,
      in_use_display_name: account.displayName,
    };
  }
  const isUsedByOther = state.sellers
    .filter(({ userId }) => userId !== seller.userId)
    .some((other) =>
      platformAccountsOf(other).accounts.some(
        (one) =>
          one.platformCode === platform_code &&
          one.externalAccountId === external_account_id &&
          one.releaseCause === null,
      ),
    );
  const outcome = isUsedByOther ? ('IN_USE_BY_OTHER_SELLER' as const) : ('ADDABLE' as const);
  return { outcome, ...nobody };
}

import { WithdrawalExclusionReason } from '#screens/catalogue/notices/operationResultPolicy.ts';
import type { BodyReader } from '../screenServerPort.ts';

type WithdrawalExcludedListingSwitch = {
  readonly listingSwitchId: number;
  readonly platformCode: string;
  readonly exclusionReason: WithdrawalExclusionReason;
  readonly errorNumber: string;
};

/** A listing that a withdrawal leaves as it is. */
export const withdrawalExcludedListingSwitchOf: BodyReader<WithdrawalExcludedListingSwitch> = (
  body,
  reading,
) => ({
  listingSwitchId: reading.integerOf(body, 'listing_switch_id'),
  platformCode: reading.textOf(body, 'platform_code'),
  exclusionReason: reading.choiceOf(body, 'exclusion_reason', WithdrawalExclusionReason),
  errorNumber: reading.textOf(body, 'error_number'),
});

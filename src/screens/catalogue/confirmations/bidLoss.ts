import { hasClosingTime } from '../product/listingClosingNotices.ts';
import type { Confirmation } from './confirmation.ts';

const HEADING = '入札が付いているオークション';
const LOSS_TEXT = '入札は取り消され、取消手数料がかかることがあります。';

/** What the seller loses who ends listings on these marketplaces; null where nobody bids. */
export function bidLossTextOf(platformCodes: readonly string[]): string | null {
  return platformCodes.some(hasClosingTime) ? `${HEADING}の${LOSS_TEXT}` : null;
}

/** For a question whose yes ends an auction with bids. */
export function withBidLoss(question: Confirmation, areBidsLost: boolean): Confirmation {
  if (!areBidsLost) return question;
  return {
    ...question,
    sections: [...question.sections, { heading: HEADING, lines: [LOSS_TEXT] }],
  };
}

import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useIsServerOutageTold } from '#screens/navigation/frameBandsHandedDown.tsx';
import { ScreenNoticeLine } from './ScreenNoticeLine.tsx';

/** Why something could not be read. Nothing where the frame tells it already. */
export function ReadingNoticeLine({ notice }: { readonly notice: CustomerNotice }) {
  return useIsToldByFrame(notice) ? null : <ScreenNoticeLine notice={notice} textSize="reading" />;
}

/** An outage of the server is told once, for all screens. */
export function useIsToldByFrame({ errorNumber }: Pick<CustomerNotice, 'errorNumber'>): boolean {
  const isServerOutageTold = useIsServerOutageTold();
  return isServerOutageTold && errorNumber === ListingScreenErrorNumber.SERVER_NOT_REACHED.number;
}

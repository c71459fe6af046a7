import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useIsServerOutageTold } from '#screens/navigation/frameBandsHandedDown.tsx';
import { ScreenNoticeLine } from './ScreenNoticeLine.tsx';

/** Why something could not be read. Nothing where the frame tells it already, for all screens. */
export function ReadingNoticeLine({ notice }: { readonly notice: CustomerNotice }) {
  const isServerOutageTold = useIsServerOutageTold();
  const isToldByFrame =
    isServerOutageTold && notice.errorNumber === ListingScreenErrorNumber.SERVER_NOT_REACHED.number;
  return isToldByFrame ? null : <ScreenNoticeLine notice={notice} textSize="reading" />;
}

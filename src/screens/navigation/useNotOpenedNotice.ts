import { useRef, useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { PublicPageOpener } from './publicPageOpening.ts';

/** Opens pages outside the window, and holds the notice when the page opened last did not open. */
export function useNotOpenedNotice(publicPageOpener: PublicPageOpener): {
  readonly openPage: (address: string) => void;
  readonly notOpenedNotice: CustomerNotice | null;
} {
  const [notOpenedNotice, setNotOpenedNotice] = useState<CustomerNotice | null>(null);
  const openings = useRef(0);
  const openPage = (address: string) => {
    openings.current += 1;
    const opening = openings.current;
    setNotOpenedNotice(null);
    publicPageOpener.openPublicPage(address, (notice) => {
      if (opening === openings.current) setNotOpenedNotice(notice);
    });
  };
  return { openPage, notOpenedNotice };
}

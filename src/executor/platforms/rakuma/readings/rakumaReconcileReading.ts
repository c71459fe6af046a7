import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  type LookedUpPage,
  type PageLookupTarget,
  ReconcileListKind,
  SHIPPING_NOT_READ,
  type ShippingRead,
} from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { RakumaReconcileErrorNumber } from '#executor/platforms/rakuma/errors/rakumaReadingErrorNumber.ts';
import type { RakumaDraftSearch } from '#executor/platforms/rakuma/listing/rakumaDraftSearch.ts';
import {
  isEveryShippingValueRead,
  PublicItemPageState,
  publicItemPageStateOf,
  reconcilePublicItemPageRequestOf,
  sentShippingLookupPublicItemPageRequestOf,
  shippingReadFromPublicItemPage,
  unreadShippingClueOf,
} from '#executor/platforms/rakuma/pages/rakumaPublicItemPage.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import {
  sendAndRead,
  sendAndReadWithClue,
} from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { listPageRequestOf, pageNumberOf, reconcileSellingPageReadOf } from './rakumaListPages.ts';

type ReconcileReadingInputs = {
  readonly session: PlatformSession;
  readonly draftSearch: RakumaDraftSearch;
};

export function rakumaReconcileReadingOf({
  draftSearch,
  session,
}: ReconcileReadingInputs): ReconcileReadingPort {
  return {
    listPageReadings: {
      [ReconcileListKind.SELLING]: {
        readReconcileListPage: async (pagePosition) => {
          const pageNumber = pageNumberOf(pagePosition);
          if (pageNumber === null) {
            throw new CallerMistakeError(
              RakumaReconcileErrorNumber.RECONCILE_LIST_PAGE_POSITION_MALFORMED,
              { listKind: ReconcileListKind.SELLING, nextPagePosition: pagePosition },
            );
          }
          const request = listPageRequestOf(RakumaEndpoint.SELLING_LIST, pageNumber);
          return sendAndRead(session, request, (answerText) =>
            reconcileSellingPageReadOf(answerText, pageNumber),
          );
        },
      },
      [ReconcileListKind.DRAFTS]: draftSearch,
    },
    closedListCleanup: null,
    watchedTradeReading: null,
    lookUpPage: (page) => lookUpPage(session, page),
  };
}

async function lookUpPage(
  session: PlatformSession,
  { externalItemId, needsSentShippingLookup, urlId }: PageLookupTarget,
): ReturnType<ReconcileReadingPort['lookUpPage']> {
  if (urlId === null) {
    throw new CallerMistakeError(RakumaReconcileErrorNumber.LOOKUP_URL_ID_MISSING, {
      externalItemId,
    });
  }
  if (needsSentShippingLookup !== true) {
    return sendAndRead(session, reconcilePublicItemPageRequestOf(urlId), (html) =>
      lookedUpPageOf(publicItemPageStateOf(html), SHIPPING_NOT_READ),
    );
  }
  const request = sentShippingLookupPublicItemPageRequestOf(urlId);
  const read = await sendAndReadWithClue(session, request, pageReadWithShippingOf);
  return read.isSucceeded
    ? { isSucceeded: true, succeededValue: read.succeededValue.readValue }
    : read;
}

function pageReadWithShippingOf(
  html: string,
):
  | { readonly isRead: true; readonly readValue: LookedUpPage }
  | { readonly isRead: false; readonly readingClue: string | null } {
  const state = publicItemPageStateOf(html);
  const isOpen = state === PublicItemPageState.OPEN;
  const shipping = isOpen ? shippingReadFromPublicItemPage(html) : SHIPPING_NOT_READ;
  if (isOpen && !isEveryShippingValueRead(shipping)) {
    return { isRead: false, readingClue: unreadShippingClueOf(shipping) };
  }
  const readValue = lookedUpPageOf(state, shipping);
  return readValue ? { isRead: true, readValue } : { isRead: false, readingClue: null };
}

function lookedUpPageOf(
  state: PublicItemPageState,
  observedShipping: ShippingRead,
): LookedUpPage | null {
  if (state === PublicItemPageState.UNCLEAR) return null;
  const { OPEN, SOLD } = PageObservationKind;
  return {
    pageState: { observationKind: state === PublicItemPageState.OPEN ? OPEN : SOLD },
    observedPrices: [],
    expiryTimeClue: null,
    crossListingMark: null,
    observedListingFields: null,
    observedShipping,
  };
}

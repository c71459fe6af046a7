import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  ReconcileListPageReadingPort,
  ReconcileReadingPort,
} from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import {
  type LookedUpPage,
  type PageLookupTarget,
  ReconcileListKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { MercariReconcileErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import { mercariItemDetailRequest } from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { mercariListPositionOf } from './mercariListPositions.ts';
import {
  lookedUpPageOfMercariItem,
  readMercariLookup,
  readMercariReconcileListPage,
} from './mercariReconcilePages.ts';
import { MercariSellingListFetching } from './mercariSellingListReading.ts';

export class MercariReconcileReading implements ReconcileReadingPort {
  readonly listPageReadings: ReconcileReadingPort['listPageReadings'];
  readonly closedListCleanup = null;
  readonly watchedTradeReading = null;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
    this.listPageReadings = {
      [ReconcileListKind.SELLING]: sellingListReadingOf(session),
      [ReconcileListKind.DRAFTS]: null,
    };
  }

  /** A cancelled item is left unread, so that the triage table names it as gone. */
  async lookUpPage({
    externalItemId,
  }: Pick<PageLookupTarget, 'externalItemId'>): Promise<PlatformCallOutcome<LookedUpPage>> {
    return callMercari(this.#session, mercariItemDetailRequest(externalItemId), (body) => {
      const lookup = readMercariLookup(body);
      return lookup && lookedUpPageOfMercariItem(lookup, externalItemId);
    });
  }
}

function sellingListReadingOf(session: PlatformSession): ReconcileListPageReadingPort {
  const fetching = new MercariSellingListFetching(session, readMercariReconcileListPage);
  return {
    readReconcileListPage: async (nextPagePosition) => {
      if (nextPagePosition === null) return fetching.readFirstPage();
      const position = mercariListPositionOf(nextPagePosition);
      if (position) return fetching.readListPage(position);
      throw new CallerMistakeError(MercariReconcileErrorNumber.RECONCILE_LIST_POSITION_MALFORMED, {
        nextPagePosition,
      });
    },
  };
}

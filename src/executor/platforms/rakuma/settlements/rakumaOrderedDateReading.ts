import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  isOrderedDateReadingStoppedBy,
  ORDERED_DATE_READING_INTERVAL_MILLISECONDS,
  type OrderedDatesRead,
  type SettlementOrderedDateReadingPort,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { textPiecesOf } from '#executor/platforms/rakuma/pages/rakumaHtmlText.ts';
import {
  listPageRequestOf,
  sellingCardsOfPage,
} from '#executor/platforms/rakuma/readings/rakumaListPages.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

type SaleDetail = { readonly orderId: string; readonly orderedDate: string };
type Waiting = { readonly waitMilliseconds: (milliseconds: number) => Promise<void> };

/** Few, since the account's new listings wait here while sales are opened. */
const MAX_SALES_OPENED_AT_ONCE = 5;

/** The orders that are still sought, and what was found of them. */
type Search = {
  openedSaleCount: number;
  isCutShort: boolean;
  readonly pendingOrderIds: Set<string>;
  readonly dateByOrderId: Map<string, string>;
  readonly unreadableTriages: PlatformTriage[];
};

/**
 * Only the page of a sold item tells when it was ordered, and only the sold list leads there. What
 * was read once is kept.
 */
export class RakumaOrderedDateReading implements SettlementOrderedDateReadingPort {
  readonly #session: PlatformSession;
  readonly #wait: Waiting;
  readonly #saleDetailByItemId = new Map<string, SaleDetail>();
  /** The items first seen on each page of the sold list. */
  #keptPages: (readonly string[])[] = [];
  #unreadableTriageByItemId = new Map<string, PlatformTriage>();
  #round: number | null = null;

  constructor(session: PlatformSession, wait: Waiting) {
    this.#session = session;
    this.#wait = wait;
  }

  async readOrderedDates({
    externalSettlementIds,
    orderedDateReadingRound,
  }: Parameters<SettlementOrderedDateReadingPort['readOrderedDates']>[0]): Promise<
    PlatformCallOutcome<OrderedDatesRead>
  > {
    if (orderedDateReadingRound !== this.#round) {
      this.#unreadableTriageByItemId = new Map();
      this.#round = orderedDateReadingRound;
    }
    const search: Search = {
      openedSaleCount: 0,
      isCutShort: false,
      pendingOrderIds: new Set(externalSettlementIds),
      dateByOrderId: new Map(),
      unreadableTriages: [],
    };
    for (const detail of this.#saleDetailByItemId.values()) takeDate(search, detail);
    const stoppingTriage = await this.#searchSoldList(search);
    if (stoppingTriage) return { isSucceeded: false, triage: stoppingTriage };
    const { dateByOrderId, isCutShort, unreadableTriages } = search;
    const notFound = externalSettlementIds.filter((id) => !dateByOrderId.has(id));
    return {
      isSucceeded: true,
      succeededValue: {
        orderedDates: externalSettlementIds.flatMap((externalSettlementId) => {
          const orderedDateSourceValue = dateByOrderId.get(externalSettlementId);
          return orderedDateSourceValue === undefined
            ? []
            : [{ externalSettlementId, orderedDateSourceValue }];
        }),
        externalSettlementIdsSkipped: isCutShort ? [] : notFound,
        externalSettlementIdsStillSought: isCutShort ? notFound : [],
        // The search goes on later, and its last turn meets all unreadable sales again.
        unreadableTriages: isCutShort ? [] : unreadableTriages,
      },
    };
  }

  /** Gives the triage that ended the search before its end. */
  async #searchSoldList(search: Search): Promise<PlatformTriage | null> {
    if (search.pendingOrderIds.size === 0) return null;
    const firstPage = await this.#readSoldListPage(1);
    if (!firstPage.isSucceeded) return firstPage.triage;
    this.#keepFirstPage(firstPage.succeededValue);
    for (let pageNumber = 1; search.pendingOrderIds.size > 0; pageNumber += 1) {
      const page = await this.#itemIdsOfPage(pageNumber);
      if (!page.isSucceeded) return page.triage;
      if (page.succeededValue.length === 0) return null;
      const stoppingTriage = await this.#openSales(page.succeededValue, search);
      if (stoppingTriage || search.isCutShort) return stoppingTriage;
    }
    return null;
  }

  /** A new sale moves all later pages. */
  #keepFirstPage(itemIds: readonly string[]): void {
    const kept = this.#keptPages[0];
    const isUnchanged =
      kept?.length === itemIds.length && kept.every((itemId, index) => itemId === itemIds[index]);
    if (!isUnchanged) this.#keptPages = itemIds.length > 0 ? [[...new Set(itemIds)]] : [];
  }

  async #itemIdsOfPage(pageNumber: number): Promise<PlatformCallOutcome<readonly string[]>> {
    const kept = this.#keptPages[pageNumber - 1];
    if (kept || pageNumber === 1) return { isSucceeded: true, succeededValue: kept ?? [] };
    const page = await this.#readSoldListPage(pageNumber);
    if (!page.isSucceeded) return page;
    const keptItemIds = new Set(this.#keptPages.flat());
    const itemIds = [...new Set(page.succeededValue)].filter((itemId) => !keptItemIds.has(itemId));
    if (itemIds.length > 0) this.#keptPages.push(itemIds);
    return { isSucceeded: true, succeededValue: itemIds };
  }

  #readSoldListPage(pageNumber: number): Promise<PlatformCallOutcome<readonly string[]>> {
    const request = listPageRequestOf(RakumaEndpoint.SOLD_LIST, pageNumber);
    return sendAndRead(this.#session, request, (bodyText) => {
      const cards = sellingCardsOfPage(bodyText, pageNumber);
      return cards ? cards.map((card) => card.externalItemId).filter((id) => id !== null) : null;
    });
  }

  async #openSales(itemIds: readonly string[], search: Search): Promise<PlatformTriage | null> {
    for (const itemId of itemIds) {
      if (this.#saleDetailByItemId.has(itemId)) continue;
      if (search.pendingOrderIds.size === 0) return null;
      const earlierTriage = this.#unreadableTriageByItemId.get(itemId);
      if (earlierTriage) {
        search.unreadableTriages.push(earlierTriage);
        continue;
      }
      search.isCutShort = search.openedSaleCount === MAX_SALES_OPENED_AT_ONCE;
      if (search.isCutShort) return null;
      search.openedSaleCount += 1;
      await this.#wait.waitMilliseconds(ORDERED_DATE_READING_INTERVAL_MILLISECONDS);
      const detail = await sendAndRead(this.#session, saleDetailRequestOf(itemId), saleDetailOf);
      if (detail.isSucceeded) {
        this.#saleDetailByItemId.set(itemId, detail.succeededValue);
        takeDate(search, detail.succeededValue);
      } else if (isOrderedDateReadingStoppedBy(detail.triage)) {
        return detail.triage;
      } else {
        this.#unreadableTriageByItemId.set(itemId, detail.triage);
        search.unreadableTriages.push(detail.triage);
      }
    }
    return null;
  }
}

function takeDate(
  { dateByOrderId, pendingOrderIds }: Search,
  { orderedDate, orderId }: SaleDetail,
): void {
  if (pendingOrderIds.delete(orderId)) dateByOrderId.set(orderId, orderedDate);
}

function saleDetailRequestOf(itemId: string): PlatformRequest {
  const query = `is_web=1&item_id=${encodeURIComponent(itemId)}`;
  return {
    platformCode: 'RAKUMA',
    endpoint: RakumaEndpoint.SALE_DETAIL,
    method: PlatformRequestMethod.GET,
    url: `${marketplaceOrigins().rakumaWebApplication}/v2/sale/item?${query}`,
    headers: {},
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 20_000,
  };
}

function saleDetailOf(html: string): SaleDetail | null {
  const page = htmlPageOf(html);
  const order = page.querySelector('#ratOrderId')?.getAttribute('value') ?? '';
  const orderId = /^\d+$/.exec(order)?.[0];
  const text = textPiecesOf(page).join(' ');
  const orderedDate = /購入手続完了日\s*[:：]?\s*(\d{4}年\d{1,2}月\d{1,2}日)/.exec(text)?.[1];
  return orderId && orderedDate ? { orderId, orderedDate } : null;
}

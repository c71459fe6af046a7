import { randomUUID } from 'node:crypto';
import { sendImagesInOrder } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { MarketplacePorts } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { SettlementSourceReadingPort } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { decidePageSyncSending } from '#executor/jobs/pageSync/pageSyncSendingPolicy.ts';
import {
  type ImageToSend,
  type ListingFields,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  ContentItem,
  type ContentToSend,
  DesiredPageAction,
  type PageSyncToSend,
  type PageToSync,
  QuantityChange,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import type { PageSyncSendingOutcome } from '#executor/jobs/shared/pageSyncReport.ts';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import { askQuestion, buyListing, writeTradeMessage } from '../marketplaceDeeds.ts';
import type { ListingOnMarketplace, TradeOnMarketplace } from '../marketplaceRecords.ts';
import type { openMarketplaces } from '../openMarketplaces.ts';

export type OpenMarketplaces = Awaited<ReturnType<typeof openMarketplaces>>;

export type SellerPorts = MarketplacePorts & {
  readonly settlementSourceReading: SettlementSourceReadingPort | null;
};

export const PRICE = 4800;
export const NEW_PRICE = 4300;
export const QUESTION = '明日届きますか';

/** A JPEG file's beginning and end. */
export const photoOf = (displayOrder: number): ImageToSend => ({
  fileBytes: new Uint8Array([0xff, 0xd8, 0xff, 0xd9]),
  contentType: 'image/jpeg',
  fileName: `photo-${displayOrder}.jpg`,
  displayOrder,
});

/** Does through an adapter what the jobs do, and looks up in the marketplace's records what came of it. */
export class RoadSeller {
  readonly marketplaces: OpenMarketplaces;
  readonly ports: SellerPorts;
  readonly #listingFields: ListingFields;
  /** What happens as soon as a listing is there. */
  afterListing = (): void => {};
  #listingCount = 0;

  constructor(
    marketplaces: OpenMarketplaces,
    ports: SellerPorts,
    { listingFields }: { readonly listingFields: ListingFields },
  ) {
    this.marketplaces = marketplaces;
    this.ports = ports;
    this.#listingFields = listingFields;
  }

  get account() {
    return this.marketplaces.state.accountOf(this.ports.platformCode);
  }

  deed() {
    return { account: this.account, now: this.marketplaces.state.now() };
  }

  /** Gives another listing each time. */
  async listingToCreate({ photoCount = 1 } = {}): Promise<ListingToCreate> {
    this.#listingCount += 1;
    const images = Array.from({ length: photoCount }, (_, displayOrder) => photoOf(displayOrder));
    const variant = { variationName: null, skuCode: null, janCode: null };
    return {
      listingTaskId: String(this.#listingCount),
      platformAccountId: '3',
      title: `デニムジャケット ${this.#listingCount}`,
      description: '数回着ました。',
      condition: 'NO_VISIBLE_DAMAGE',
      shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
      listingFields: this.#listingFields,
      variants: [{ ...variant, variationId: '11', price: PRICE, quantity: 1 }],
      sentImages: succeededValueOf(await sendImagesInOrder(this.ports.imageSending, images)),
      shouldAcceptWarnings: false,
      previouslySentTitle: null,
      claimedAt: this.marketplaces.state.now(),
      isStillToCreate: async () => true,
    };
  }

  async list(photos?: { readonly photoCount: number }): Promise<ListingOnMarketplace> {
    const wanted = await this.listingToCreate(photos);
    const outcome = await this.ports.listingCreation.createListing(wanted);
    const listing =
      outcome.kind === ListingTaskSendingOutcomeKind.LISTING_CREATED &&
      this.account.listingOf(outcome.externalItemId);
    if (!listing) throw new Error(`not listed: ${JSON.stringify(outcome)}`);
    this.afterListing();
    return listing;
  }

  /** Reads the page, and gives a function that sends the change. */
  async openPage(
    listing: ListingOnMarketplace,
    wanted: Partial<PageSyncToSend>,
    images: readonly ImageToSend[] = [],
  ): Promise<{
    readonly page: PageToSync;
    readonly send: (
      isStillToSend?: PlatformRequest['isStillToSend'],
    ) => Promise<PageSyncSendingOutcome>;
  }> {
    const { pageSync } = this.ports;
    const page = pageToSync(listing, wanted);
    const reading = succeededValueOf(await pageSync.readPageBeforeSending(page));
    const plan = decidePageSyncSending(page.pageSyncToSend, reading, false);
    return {
      page,
      send: (isStillToSend) => pageSync.sendPageSync(page, { ...plan, isStillToSend }, images),
    };
  }

  /** As when the seller saves each listing elsewhere, on the marketplace's new pages. */
  outdatePages(): void {
    this.marketplaces.state.outdatePages();
    for (const { externalItemId, title } of this.account.records.listings) {
      this.account.changeListing(externalItemId, { title: `${title} ` });
    }
  }

  async sell(): Promise<TradeOnMarketplace> {
    const { externalItemId } = await this.list();
    return buyListing(this.deed(), externalItemId);
  }

  /** From a buyer, or in a shop from anybody. Gives the thread as the inbox tells it. */
  async receiveQuestion() {
    if (this.ports.shopInquiryReply) {
      askQuestion(this.deed(), (await this.list()).externalItemId, QUESTION);
    } else {
      writeTradeMessage(this.deed(), (await this.sell()).externalSaleId, QUESTION);
    }
    const inbox = succeededValueOf(await this.ports.inboxViewing?.readInboxView(null));
    const target = inbox.tradeMessageArrivals[0]?.threadTarget;
    if (!target) throw new Error('the question is not in the inbox');
    return target;
  }

  /** A stopped listing may lie among drafts, which have to be opened to be known. */
  async findDrafts(): Promise<void> {
    const drafts = this.ports.reconcileReading?.listPageReadings.DRAFTS;
    if (!drafts) return;
    for (const { draftUrlId } of succeededValueOf(await drafts.readDraftList()).draftsSeen) {
      succeededValueOf(await drafts.openDraft(draftUrlId));
    }
  }

  /** Opens the thread, and gives a function that sends the answer. */
  async openAnswer(messageText: string) {
    const { shopInquiryReply, tradeMessage } = this.ports;
    const target = await this.receiveQuestion();
    if (target.targetKind === MessageThreadTargetKind.SHOP_INQUIRY) {
      const { externalInquiryId } = target;
      return () =>
        shopInquiryReply?.sendShopInquiryReply(externalInquiryId, messageText, randomUUID());
    }
    const form = succeededValueOf(await tradeMessage?.openTradeMessageForm(target.trade));
    return (isStillToSend?: PlatformRequest['isStillToSend']) =>
      tradeMessage?.sendTradeMessage(form, messageText, isStillToSend);
  }

  answersSent(messageText: string): number {
    const { listings, trades } = this.account.records;
    return [
      ...listings.flatMap(({ comments }) => comments),
      ...trades.flatMap(({ messages }) => messages),
    ].filter(({ body }) => body === messageText).length;
  }
}

export function succeededValueOf<Value>(
  outcome:
    | { readonly isSucceeded: true; readonly succeededValue: Value }
    | { readonly isSucceeded: false }
    | undefined,
): Value {
  if (outcome?.isSucceeded) return outcome.succeededValue;
  throw new Error(`no success: ${JSON.stringify(outcome)}`);
}

/** Where the marketplace keeps a stock, a second piece comes with the new price. */
export function newPriceAndStockOf({ hasStock }: { readonly hasStock: boolean }) {
  const contentToSend: ContentToSend = {
    title: null,
    description: null,
    condition: null,
    imagePaths: null,
    listingFields: null,
    shipping: null,
    variations: [
      { variationId: '11', variationName: null, price: NEW_PRICE, skuCode: null, janCode: null },
    ],
    itemsSentToPlatform: [ContentItem.PRICE],
    itemsNotReflected: [],
    listingFieldNamesKeptFromOpenPage: [],
  };
  const variation = {
    ...UNCHANGED_VARIATION,
    priceToSend: NEW_PRICE,
    ...(hasStock && { desiredQuantity: 2, quantityChange: QuantityChange.RAISE }),
  };
  return { contentToSend, variations: [variation] };
}

const UNCHANGED_VARIATION = {
  variationId: '11',
  isKeptOnPage: true,
  desiredQuantity: null,
  quantityChange: null,
  isRaiseAllowed: true,
  lastSentPrice: PRICE,
  priceToSend: PRICE,
  isListedOnPage: true,
};

export function pageToSync(
  { externalItemId, urlId, variants }: ListingOnMarketplace,
  wanted: Partial<PageSyncToSend>,
): PageToSync {
  return {
    platformAccountId: '3',
    externalItemId,
    urlId,
    listedVariations: [
      { variationId: '11', externalVariantId: variants[0]?.externalVariantId ?? externalItemId },
    ],
    pageSyncToSend: {
      desiredPageAction: DesiredPageAction.KEEP,
      isLowerOnly: false,
      variations: [UNCHANGED_VARIATION],
      contentToSend: null,
      isWarningAccepted: false,
      shouldAcceptPlatformWarnings: false,
      consentedWarningKindCode: null,
      shouldDeleteProduct: false,
      lastSentListingFields: {},
      tradesAppliedToStock: [],
      ...wanted,
    },
  };
}

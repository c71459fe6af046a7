import type {
  DuplicateSubmissionRefusal,
  RequiredListingField,
} from '../shared/listingTaskRecords.ts';
import type {
  ImportDetailReadingPort,
  ListingIdentifiers,
  ListingVariationsReadingPort,
  SellingListPageReadingPort,
} from './importPorts.ts';
import type {
  CrossListingMarkReadingPort,
  ImageSendingPort,
  ListedImageMarkReadingPort,
  ListedTimeReadingPort,
  ListingCreationPort,
  ListingFieldMasterCheckPort,
  OwnListingReadingPort,
} from './listingPorts.ts';
import type { LoginCheckPort } from './loginCheckPort.ts';
import type {
  BundleAcceptPort,
  InboxReadingPort,
  InboxViewingPort,
  PublicCommentPort,
  ShopInquiryReplyPort,
  ShopInquiryThreadReadingPort,
  TradeMessagePort,
  TradeMessageThreadReadingPort,
} from './messagePorts.ts';
import type { PageSyncPort } from './pageSyncPort.ts';
import type { ReconcileReadingPort } from './reconcilePorts.ts';
import type {
  BrandListReadingPort,
  ImageCategoryInferencePort,
  MarketResearchPort,
  TitleCategoryInferencePort,
} from './researchPorts.ts';
import type { SaleConfirmationLookupPort, SalesListPageReadingPort } from './salePorts.ts';
import type {
  SettlementOrderedDateReadingPort,
  SettlementSourceReadingPort,
} from './settlementPorts.ts';

/** What an adapter gives. Null is a capability that the marketplace lacks. */
export type MarketplacePorts = {
  readonly platformCode: string;
  readonly imageSending: ImageSendingPort;
  readonly listingCreation: ListingCreationPort;
  readonly listingFieldMasterCheck: ListingFieldMasterCheckPort | null;
  readonly salesListPageReading: SalesListPageReadingPort;
  readonly saleConfirmationLookup: SaleConfirmationLookupPort | null;
  readonly duplicateSubmissionRefusal: DuplicateSubmissionRefusal | null;
  readonly isSentImageReferenceKeptOnListing: boolean;
  readonly ownListingReading: OwnListingReadingPort | null;
  readonly listedTimeReading: ListedTimeReadingPort | null;
  readonly isImageMarkKeptOnListing: boolean;
  readonly listedImageMarkReading: ListedImageMarkReadingPort | null;
  readonly pageSync: PageSyncPort;
  readonly loginCheck: LoginCheckPort;
  readonly crossListingMarkReading: CrossListingMarkReadingPort | null;
  readonly reconcileReading: ReconcileReadingPort | null;
  readonly sellingListPageReading: SellingListPageReadingPort;
  readonly listingIdentifierPageReading: SellingListPageReadingPort<ListingIdentifiers> | null;
  readonly importDetailReading: ImportDetailReadingPort | null;
  readonly listingVariationsReading: ListingVariationsReadingPort | null;
  readonly publicComment: PublicCommentPort | null;
  readonly categoryInference: ImageCategoryInferencePort | TitleCategoryInferencePort | null;
  readonly inboxReading: InboxReadingPort | null;
  readonly bundleAccept: BundleAcceptPort | null;
  readonly tradeMessage: TradeMessagePort | null;
  readonly marketResearch: MarketResearchPort | null;
  readonly inboxViewing: InboxViewingPort | null;
  readonly tradeMessageThreadReading: TradeMessageThreadReadingPort | null;
  readonly shopInquiryThreadReading: ShopInquiryThreadReadingPort | null;
  readonly shopInquiryReply: ShopInquiryReplyPort | null;
  readonly brandListReading: BrandListReadingPort | null;
};

/** An adapter names only what its marketplace can do. */
export const NO_FURTHER_CAPABILITIES = {
  listingFieldMasterCheck: null,
  saleConfirmationLookup: null,
  duplicateSubmissionRefusal: null,
  isSentImageReferenceKeptOnListing: false,
  ownListingReading: null,
  listedTimeReading: null,
  isImageMarkKeptOnListing: false,
  listedImageMarkReading: null,
  crossListingMarkReading: null,
  reconcileReading: null,
  listingIdentifierPageReading: null,
  importDetailReading: null,
  listingVariationsReading: null,
  publicComment: null,
  categoryInference: null,
  inboxReading: null,
  bundleAccept: null,
  tradeMessage: null,
  marketResearch: null,
  inboxViewing: null,
  tradeMessageThreadReading: null,
  shopInquiryThreadReading: null,
  shopInquiryReply: null,
  brandListReading: null,
} as const satisfies Partial<MarketplacePorts>;

/** An adapter as the jobs see it, with what the assembly adds. */
export type PlatformAdapter = MarketplacePorts & {
  readonly requiredListingFields: readonly RequiredListingField[];
  readonly settlementSourceReading: SettlementSourceReadingPort | null;
  readonly settlementOrderedDateReading: SettlementOrderedDateReadingPort | null;
};

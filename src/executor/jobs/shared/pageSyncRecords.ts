import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { ClaimedTask } from './claimedTaskPolicy.ts';

/** What the server wants done with a listing page. */
export enum DesiredPageAction {
  NONE = 'NONE',
  KEEP = 'KEEP',
  END = 'END',
  RESUME = 'RESUME',
}

export enum QuantityChange {
  LOWER = 'LOWER',
  RAISE = 'RAISE',
  UNCHANGED = 'UNCHANGED',
}

/** The protecting side keeps an item that is sold elsewhere from being sold twice. */
export enum PageSyncSendingSide {
  PROTECTING = 'PROTECTING',
  SELLING = 'SELLING',
}

/** One item of the content that a listing page carries. */
export enum ContentItem {
  TITLE = 'TITLE',
  DESCRIPTION = 'DESCRIPTION',
  IMAGES = 'IMAGES',
  CONDITION = 'CONDITION',
  LISTING_FIELDS = 'LISTING_FIELDS',
  PRICE = 'PRICE',
  VARIATION_NAME = 'VARIATION_NAME',
  SKU_CODE = 'SKU_CODE',
  JAN_CODE = 'JAN_CODE',
  SHIPPING = 'SHIPPING',
}

type ListingFieldValues = Readonly<Record<string, unknown>>;
type Shipping = {
  readonly payer: string;
  readonly duration: string;
  readonly originPrefecture: string;
};

/** The state that the server wants a page to have. */
export type PageSyncToSend = {
  readonly desiredPageAction: DesiredPageAction;
  /** Neither a raise nor a resume nor content may be sent. */
  readonly isLowerOnly: boolean;
  readonly variations: readonly VariationToSync[];
  readonly contentToSend: ContentToSend | null;
  readonly isWarningAccepted: boolean;
  readonly shouldAcceptPlatformWarnings: boolean;
  readonly consentedWarningKindCode: string | null;
  readonly shouldDeleteProduct: boolean;
  readonly lastSentListingFields: ListingFieldValues;
  /** Trades that the server has already taken off the stock. */
  readonly tradesAppliedToStock: readonly {
    readonly externalSaleId: string;
    readonly externalVariantId: string;
  }[];
};

export type VariationToSync = {
  readonly variationId: string;
  readonly isKeptOnPage: boolean;
  /** Null on pages without quantities. */
  readonly desiredQuantity: number | null;
  readonly quantityChange: QuantityChange | null;
  readonly isRaiseAllowed: boolean;
  readonly lastSentPrice: number | null;
  readonly priceToSend: number | null;
  readonly isListedOnPage: boolean;
};

/** What is null is not sent. */
export type ContentToSend = {
  readonly title: string | null;
  readonly description: string | null;
  readonly condition: string | null;
  readonly imagePaths: readonly string[] | null;
  readonly listingFields: ListingFieldValues | null;
  readonly shipping: Shipping | null;
  readonly variations: readonly {
    readonly variationId: string;
    readonly variationName: string | null;
    readonly price: number | null;
    readonly skuCode: string | null;
    readonly janCode: string | null;
  }[];
  readonly itemsSentToPlatform: readonly ContentItem[];
  readonly itemsNotReflected: readonly ContentItem[];
  /** Fields whose value only the open page knows. */
  readonly listingFieldNamesKeptFromOpenPage: readonly string[];
};

export type PageReadingBeforeSending = {
  readonly variationReadings: readonly VariationReading[];
  /** Held by orders that the server has not taken off the stock yet. */
  readonly quantitiesInOrdersNotYetApplied: readonly {
    readonly variationId: string;
    readonly quantity: number;
  }[];
  readonly observedListingFields: ListingFieldValues | null;
  /** Listed ones that the page surely lacks, such as after a removal whose report got lost. */
  readonly variationIdsGone?: readonly string[];
  /** A refusal of the selling side that the reading already shows. */
  readonly contentRefusal?: PlatformTriage;
};

export type VariationReading = {
  readonly variationId: string;
  readonly quantity: number | null;
  readonly price: number | null;
};

/** What one attempt sends. */
export type PageSyncSendingPlan = {
  readonly hasProtectingSide: boolean;
  readonly pageOperationToSend: DesiredPageAction.END | DesiredPageAction.RESUME | null;
  readonly quantitiesToSend: readonly QuantityToSend[];
  readonly variationIdsToRemove: readonly string[];
  readonly variationIdsToAdd: readonly string[];
  readonly isContentSent: boolean;
  readonly contentToSendOnPage: ContentToSendOnPage | null;
  readonly isSentAcceptingWarning: boolean;
  readonly priceComparison: PriceComparison | null;
  readonly listingFieldComparison: ListingFieldComparison | null;
  readonly keptListingFieldNamesNotObserved: readonly string[];
  readonly contentRefusal: PlatformTriage | null;
  /** The protecting side stands first. */
  readonly sendingSides: readonly PageSyncSendingSide[];
  /** For the request that edits or sells again: the PC may have slept, and another one gone on. */
  readonly isStillToSend?: PlatformRequest['isStillToSend'];
};

export type QuantityToSend = {
  readonly variationId: string;
  readonly quantity: number;
  /** Null when the page already shows the quantity. */
  readonly sendingSide: PageSyncSendingSide | null;
};

export type ContentToSendOnPage = {
  readonly pageItemValues: readonly ContentItemValue[];
  readonly variations: readonly {
    readonly variationId: string;
    readonly itemValues: readonly ContentItemValue[];
  }[];
};

/** A code of null clears the code on the page. */
export type ContentItemValue =
  | { readonly item: ContentItem.TITLE; readonly title: string }
  | { readonly item: ContentItem.DESCRIPTION; readonly description: string }
  | { readonly item: ContentItem.IMAGES; readonly imagePaths: readonly string[] }
  | { readonly item: ContentItem.CONDITION; readonly condition: string }
  | { readonly item: ContentItem.LISTING_FIELDS; readonly listingFields: ListingFieldValues }
  | { readonly item: ContentItem.SHIPPING; readonly shipping: Shipping }
  | { readonly item: ContentItem.VARIATION_NAME; readonly variationName: string }
  | { readonly item: ContentItem.PRICE; readonly price: number }
  | { readonly item: ContentItem.SKU_CODE; readonly skuCode: string | null }
  | { readonly item: ContentItem.JAN_CODE; readonly janCode: string | null };

export type PriceComparison = {
  readonly pricesReadBeforeSending: readonly {
    readonly variationId: string;
    readonly price: number;
  }[];
  readonly hasPriceMismatch: boolean;
};

export type ListingFieldComparison = {
  readonly listingFieldsReadBeforeSending: ListingFieldValues;
  readonly hasListingFieldMismatch: boolean;
};

export type PageToSync = {
  readonly platformAccountId: string;
  readonly externalItemId: string;
  /** The id in the page's address, where the marketplace keeps one apart from the item id. */
  readonly urlId: string | null;
  readonly listedVariations: readonly ListedVariation[];
  readonly pageSyncToSend: PageSyncToSend;
};

export type ListedVariation = {
  readonly variationId: string;
  readonly externalVariantId: string | null;
};

export type ClaimedPageSync = {
  readonly claimedTask: ClaimedTask;
  readonly pageSyncToSend: PageSyncToSend;
  readonly listingPage: Omit<PageToSync, 'platformAccountId' | 'pageSyncToSend'> & {
    readonly productId: string;
  };
};

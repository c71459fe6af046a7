import * as z from 'zod/mini';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  ListingFieldMismatchResolutionChoice,
  PriceMismatchResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { anyObject, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** Settles what the marketplace shows otherwise than Selvio. */
export class SelvioMismatchResolutionServer extends ScreenServerPort {
  readonly resolvePriceMismatch = (
    listingPageId: number,
    resolution: PriceMismatchResolution,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'resolve_price_mismatch',
      screenOperation,
      post: `api/listing-pages/${listingPageId}/resolve-price-mismatch/`,
      body: {
        choice: resolution.choice,
        observed_prices: resolution.observedPrices.map(({ observedPrice, variationId }) => ({
          variation_id: variationId,
          observed_price: observedPrice,
        })),
        copy_destination: resolution.copyDestination,
        is_warned_content_sending_confirmed: resolution.isWarnedContentSendingConfirmed,
        is_origin_price_change_confirmed: resolution.isOriginPriceChangeConfirmed,
      },
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(priceMismatchRefusalDetails),
    });

  readonly resolveListingFieldMismatch = (
    listingPageId: number,
    { choice, observedFieldValues }: ListingFieldMismatchResolution,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'resolve_listing_field_mismatch',
      screenOperation,
      post: `api/listing-pages/${listingPageId}/resolve-listing-field-mismatch/`,
      body: { choice, observed_field_values: observedFieldValues },
      readDoneBody: readNothing,
    });
}

export type MismatchResolutionServerPort = PortOf<SelvioMismatchResolutionServer>;

export type PriceMismatchResolution = {
  readonly choice: PriceMismatchResolutionChoice;
  /** As the mismatch showed them. */
  readonly observedPrices: readonly {
    readonly variationId: number;
    readonly observedPrice: number;
  }[];
  /** `PLATFORM_PRICE` or `ORIGIN_PRICE`; null unless the marketplace's price is copied. */
  readonly copyDestination: string | null;
  readonly isWarnedContentSendingConfirmed: boolean;
  readonly isOriginPriceChangeConfirmed: boolean;
};

const priceMismatchRefusalDetails = record({
  /** What the marketplace warned about, kept as sent. */
  warnedContentIssue: z.nullable(anyObject),
  /** Listed pages whose price would change with the base price. */
  originPriceChangingPageCount: z.int(),
});
export type PriceMismatchRefusalDetails = RecordOf<typeof priceMismatchRefusalDetails>;

export type ListingFieldMismatchResolution = {
  readonly choice: ListingFieldMismatchResolutionChoice;
  readonly observedFieldValues: Readonly<Record<string, unknown>>;
};

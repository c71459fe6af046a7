import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import {
  type MismatchResolutionServerPort,
  priceMismatchRefusalDetails,
} from '../product/listingPageServerPorts.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

type Port = MismatchResolutionServerPort;

/** Settles what the marketplace shows otherwise than Selvio. */
export class SelvioMismatchResolutionServer
  extends ScreenServerPort
  implements MismatchResolutionServerPort
{
  readonly resolvePriceMismatch: Port['resolvePriceMismatch'] = (
    listingPageId,
    resolution,
    screenOperation,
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

  readonly resolveListingFieldMismatch: Port['resolveListingFieldMismatch'] = (
    listingPageId,
    { choice, observedFieldValues },
    screenOperation,
  ) =>
    this.ask({
      operationId: 'resolve_listing_field_mismatch',
      screenOperation,
      post: `api/listing-pages/${listingPageId}/resolve-listing-field-mismatch/`,
      body: { choice, observed_field_values: observedFieldValues },
      readDoneBody: readNothing,
    });
}

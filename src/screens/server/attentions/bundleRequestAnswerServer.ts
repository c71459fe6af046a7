import { bundleRequestQuestion } from '#screens/catalogue/attentions/bundleRequestQuestion.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { BundleListing } from '#screens/session/executorRequests/bundleListingReading.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** A buyer asks for several listings together, and the seller answers. */
export class SelvioBundleRequestAnswerServer extends ScreenServerPort {
  readonly readBundleRequestQuestion = (bundleRequestId: number) =>
    this.ask({
      operationId: 'read_bundle_request_question',
      get: `api/bundle-requests/${bundleRequestId}/question/`,
      readDoneBody: bodyAs(bundleRequestQuestion),
    });

  readonly acceptBundleRequest = (bundleRequestId: number) =>
    this.ask({
      operationId: 'accept_bundle_request',
      post: `api/bundle-requests/${bundleRequestId}/accept/`,
      body: { chosen_shipping_values: null }, // the server takes those of the listings
      readDoneBody: readNothing,
    });

  readonly declineBundleRequest = (
    bundleRequestId: number,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'decline_bundle_request',
      screenOperation,
      post: `api/bundle-requests/${bundleRequestId}/decline/`,
      readDoneBody: readNothing,
    });

  readonly confirmBundleListing = (
    bundleRequestId: number,
    { bundleListing, componentVariationIds, externalItemId }: BundleListingConfirmation,
  ) =>
    this.ask({
      operationId: 'confirm_bundle_listing',
      post: `api/bundle-requests/${bundleRequestId}/confirm-bundle-listing/`,
      body: {
        component_variation_ids: componentVariationIds,
        bundle_listing: bundleListingDetailsBodyOf(bundleListing),
        external_item_id: externalItemId,
        url_id: null,
        observed_state: bundleListing.observedState,
      },
      readDoneBody: readNothing,
    });
}

/** The listing as the marketplace shows it. Its fields there are not read. */
export function bundleListingDetailsBodyOf({
  condition,
  description,
  price,
  shipping,
  title,
}: BundleListing): object {
  return {
    title,
    description,
    price,
    condition,
    shipping: {
      payer: shipping.payer,
      duration: shipping.duration,
      origin_prefecture: shipping.originPrefecture,
    },
    listing_fields: {},
  };
}

export type BundleRequestAnswerServerPort = PortOf<SelvioBundleRequestAnswerServer>;

export type BundleListingConfirmation = {
  readonly externalItemId: string;
  readonly bundleListing: BundleListing;
  readonly componentVariationIds: readonly number[];
};

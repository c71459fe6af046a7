import { stockReturnAnswered } from '#screens/catalogue/product/stockReturnQuestion.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import type {
  AttentionAnswerServerPort,
  WarningConsentServerPort,
} from '../product/attentionServerPorts.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

type Port = AttentionAnswerServerPort;

/** The seller's answers to what waits on a product. */
export class SelvioAttentionAnswerServer
  extends ScreenServerPort
  implements AttentionAnswerServerPort
{
  readonly answerListingTaskWarning: Port['answerListingTaskWarning'] = (
    listingTaskId,
    { choice, consentedWarningKindCode },
    screenOperation,
  ) =>
    this.ask({
      operationId: 'answer_listing_task_warning',
      screenOperation,
      post: `api/listing-tasks/${listingTaskId}/answer-warning/`,
      body: {
        choice,
        consented_warning_kind_code: consentedWarningKindCode ?? undefined,
      },
      readDoneBody: readNothing,
    });

  readonly answerPageContentWarning: Port['answerPageContentWarning'] = (
    listingPageId,
    { choice, contentHash },
    screenOperation,
  ) =>
    this.ask({
      operationId: 'answer_page_content_warning',
      screenOperation,
      post: `api/listing-pages/${listingPageId}/answer-content-warning/`,
      body: { choice, content_hash: contentHash },
      readDoneBody: readNothing,
    });

  readonly resolveUncertainListing: Port['resolveUncertainListing'] = (
    listingTaskId,
    { isRelistConfirmed, listingToLink, resolutionChoice },
    screenOperation,
  ) =>
    this.ask({
      operationId: 'resolve_uncertain_listing',
      screenOperation,
      post: `api/listing-tasks/${listingTaskId}/resolve-uncertain/`,
      body: {
        resolution_choice: resolutionChoice,
        is_relist_confirmed: isRelistConfirmed,
        listing_to_link: listingToLink && {
          external_item_id: listingToLink.externalItemId,
          url_id: listingToLink.urlId,
          listed_variations: listingToLink.listedVariations.map((listed) => ({
            listing_switch_id: listed.listingSwitchId,
            external_variant_id: listed.externalVariantId,
          })),
        },
      },
      readDoneBody: readNothing,
    });

  readonly answerStockReturn: Port['answerStockReturn'] = (saleCancellationId, answer) =>
    this.ask({
      operationId: 'answer_stock_return',
      post: `api/sale-cancellations/${saleCancellationId}/answer-stock-return/`,
      body: {
        stock_return_choice: answer.stockReturnChoice,
        return_destination_variation_id: answer.returnDestinationVariationId,
        listing_switch_ids_to_list: answer.listingSwitchIdsToList,
        component_return_destinations: answer.componentReturnDestinations.map((component) => ({
          component_variation_id: component.componentVariationId,
          return_destination_variation_id: component.returnDestinationVariationId,
        })),
      },
      readDoneBody: bodyAs(stockReturnAnswered),
    });
}

/** The seller had a warning of a marketplace ignored from then on, and takes that back. */
export class SelvioWarningConsentServer
  extends ScreenServerPort
  implements WarningConsentServerPort
{
  readonly withdrawWarningConsent: WarningConsentServerPort['withdrawWarningConsent'] = (
    listingSettingId,
  ) =>
    this.ask({
      operationId: 'withdraw_warning_consent',
      post: `api/listing-settings/${listingSettingId}/withdraw-warning-consent/`,
      readDoneBody: readNothing,
    });
}

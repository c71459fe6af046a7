import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import {
  type StockReturnChoice,
  stockReturnAnswered,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** The seller's answers to what waits on a product. */
export class SelvioAttentionAnswerServer extends ScreenServerPort {
  readonly answerListingTaskWarning = (
    listingTaskId: number,
    {
      choice,
      consentedWarningKindCode,
    }: {
      readonly choice: WarningAnswerChoice;
      /** Later listings that meet this warning go ahead. */
      readonly consentedWarningKindCode: string | null;
    },
    screenOperation: ScreenOperationReference,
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

  readonly answerPageContentWarning = (
    listingPageId: number,
    { choice, contentHash }: { readonly choice: WarningAnswerChoice; readonly contentHash: string },
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'answer_page_content_warning',
      screenOperation,
      post: `api/listing-pages/${listingPageId}/answer-content-warning/`,
      body: { choice, content_hash: contentHash },
      readDoneBody: readNothing,
    });

  readonly resolveUncertainListing = (
    listingTaskId: number,
    {
      isRelistConfirmed,
      listingToLink,
      resolutionChoice,
    }: {
      readonly resolutionChoice: UncertainListingResolutionChoice;
      readonly isRelistConfirmed: boolean;
      readonly listingToLink: {
        readonly externalItemId: string;
        readonly urlId: string | null;
        readonly listedVariations: readonly {
          readonly listingSwitchId: number;
          readonly externalVariantId: string | null;
        }[];
      } | null;
    },
    screenOperation: ScreenOperationReference,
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

  readonly answerStockReturn = (saleCancellationId: number, answer: StockReturnAnswer) =>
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
export class SelvioWarningConsentServer extends ScreenServerPort {
  readonly withdrawWarningConsent = (listingSettingId: number) =>
    this.ask({
      operationId: 'withdraw_warning_consent',
      post: `api/listing-settings/${listingSettingId}/withdraw-warning-consent/`,
      readDoneBody: readNothing,
    });
}

export type AttentionAnswerServerPort = PortOf<SelvioAttentionAnswerServer>;

export type StockReturnAnswer = {
  /** Null when the seller was only asked whether to list again. */
  readonly stockReturnChoice: StockReturnChoice | null;
  readonly returnDestinationVariationId: number | null;
  readonly listingSwitchIdsToList: readonly number[];
  readonly componentReturnDestinations: readonly {
    readonly componentVariationId: number;
    readonly returnDestinationVariationId: number | null;
  }[];
};

export type WarningConsentServerPort = PortOf<SelvioWarningConsentServer>;

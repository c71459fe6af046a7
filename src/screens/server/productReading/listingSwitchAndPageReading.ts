import * as z from 'zod/mini';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  ContentItem,
  ListingOrigin,
  ListingTaskState,
  PageStopCause,
} from '#screens/catalogue/product/listingStateEnums.ts';
import {
  crossListingDisplay,
  type ListingPage,
  type ListingSwitch,
  type ListingTask,
  listingTaskDisplay,
} from '#screens/catalogue/product/productDetail.ts';
import {
  type BodyObject,
  type EveryFieldOf,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';
import { presentListOf } from './listReading.ts';
import { listedVariationTargetOf } from './variationReading.ts';

export function listingSwitchOf(
  listingSwitch: BodyObject,
  view: BodyObject,
  reading: ServerBodyReading,
): EveryFieldOf<ListingSwitch> {
  const task = reading.nullableObjectOf(listingSwitch, 'listing_task');
  const isTitleTold = view.is_title_shortened !== undefined;
  return {
    listingSwitchId: reading.integerOf(listingSwitch, 'listing_switch_id'),
    variationId: reading.integerOf(listingSwitch, 'variation_id'),
    isOn: reading.booleanOf(listingSwitch, 'is_on'),
    listingTask: task && listingTaskOf(task, reading),
    switchListingState:
      view.is_listing_candidate === null
        ? null
        : {
            isListingCandidate: reading.booleanOf(view, 'is_listing_candidate'),
            isAwaitingStock: reading.booleanOf(view, 'is_awaiting_stock'),
            isNeverListed: reading.booleanOf(view, 'is_never_listed'),
          },
    platformPrice: reading.ifPresent(view, 'platform_price', reading.nullableIntegerOf),
    listingTaskDisplay: reading.read(
      z.nullish(listingTaskDisplay),
      view.listing_task_display,
      'listing_task_display',
    ),
    crossListingDisplay: reading.read(
      z.nullish(crossListingDisplay),
      view.cross_listing_display,
      'cross_listing_display',
    ),
    titleToSend: isTitleTold ? reading.nullableTextOf(view, 'title_to_send') : undefined,
    isTitleShortened: reading.ifPresent(view, 'is_title_shortened', (object, name) =>
      object[name] === null ? null : reading.booleanOf(object, name),
    ),
  };
}

export function listingPageOf(
  page: BodyObject,
  view: BodyObject,
  reading: ServerBodyReading,
): EveryFieldOf<ListingPage> {
  return {
    listingPageId: reading.integerOf(page, 'listing_page_id'),
    state: reading.choiceOf(page, 'state', PageState),
    stopCause: reading.choiceOf(page, 'stop_cause', PageStopCause),
    externalItemId: reading.textOf(page, 'external_item_id'),
    publicUrl: reading.nullableTextOf(page, 'public_url'),
    isUnregisteredAccountPage: reading.booleanOf(view, 'is_unregistered_account_page'),
    itemsNotReflectedOnOpenPage: reading.choiceListOf(
      view,
      'items_not_reflected_on_open_page',
      ContentItem,
    ),
    priceMismatch: priceMismatchOf(view, reading),
    listingFieldMismatch: listingFieldMismatchOf(view, reading),
    listedVariations: presentListOf(page, 'listed_variations', reading, listedVariationTargetOf),
  };
}

const listingTaskOf: BodyReader<ListingTask> = (task, reading) => ({
  listingTaskId: reading.integerOf(task, 'listing_task_id'),
  state: reading.choiceOf(task, 'state', ListingTaskState),
  listingOrigin: reading.choiceOf(task, 'listing_origin', ListingOrigin),
  scheduledAt: reading.timeOf(task, 'scheduled_at'),
  failureErrorNumber: reading.nullableTextOf(task, 'failure_error_number'),
});

const priceMismatchOf: BodyReader<ListingPage['priceMismatch']> = (view, reading) => {
  const mismatch = reading.nullableObjectOf(view, 'price_mismatch');
  return (
    mismatch && {
      isPlatformPriceEnabled: reading.booleanOf(mismatch, 'is_platform_price_enabled'),
      variations: objectsOf(reading, mismatch, 'variations').map((variation) => ({
        variationId: reading.integerOf(variation, 'variation_id'),
        variationName: reading.nullableTextOf(variation, 'variation_name'),
        selvioPrice: reading.integerOf(variation, 'selvio_price'),
        observedPrice: reading.integerOf(variation, 'observed_price'),
        changedAt: reading.timeOf(variation, 'changed_at'),
      })),
    }
  );
};

const listingFieldMismatchOf: BodyReader<ListingPage['listingFieldMismatch']> = (view, reading) => {
  const mismatch = reading.nullableObjectOf(view, 'listing_field_mismatch');
  return (
    mismatch && {
      changedAt: reading.timeOf(mismatch, 'changed_at'),
      fields: objectsOf(reading, mismatch, 'fields').map((field) => ({
        fieldName: reading.textOf(field, 'field_name'),
        selvioValue: reading.jsonValueOf(field, 'selvio_value'),
        observedValue: reading.jsonValueOf(field, 'observed_value'),
      })),
    }
  );
};

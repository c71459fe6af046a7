import type { ShippingToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import { embeddedStateOf } from '#executor/platforms/answerValues/htmlPage.ts';
import type { JsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { objectAt } from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import {
  durationOfShipSchedule,
  originPrefectureOfPrefCode,
  shippingPayerOfChargeForShipping,
} from './yahooAuctionCodeTables.ts';

export type ShippingOnPage = {
  readonly [Name in keyof ShippingToSend]: ShippingToSend[Name] | null;
};

const MAX_DEPTH = 12;

/** The listing itself lies at different places of the different pages' states. */
export function contentObjectIn(value: unknown, depth: number): JsonObject | null {
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return null;
  const object = objectAt(value);
  if (object && ('conditionName' in object || 'descriptionHtml' in object)) return object;
  for (const innerValue of Object.values(value)) {
    const content = contentObjectIn(innerValue, depth + 1);
    if (content) return content;
  }
  return null;
}

export function shippingOfContent(content: JsonObject | null): ShippingOnPage {
  return {
    payer: shippingPayerOfChargeForShipping(content?.chargeForShipping),
    duration: durationOfShipSchedule(objectAt(content, 'shippingUlt')?.shipSchedule),
    originPrefecture: originPrefectureOfPrefCode(objectAt(content, 'seller', 'location')?.prefCode),
  };
}

export const shippingOfAuctionPage = (pageText: string): ShippingOnPage =>
  shippingOfContent(contentObjectIn(embeddedStateOf(pageText), 0));

import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PageSyncSendingPlan } from '#executor/jobs/shared/pageSyncRecords.ts';
import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  isAuctionUpdateCompletedPage,
  readAuctionUpdateConfirmationFields,
  readAuctionUpdateFormFields,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  auctionUpdateFormRequest,
  auctionUpdatePreviewRequest,
  auctionUpdateSubmitRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';

const PRICE_FIELD_NAMES: readonly string[] = ['BidOrBuyPrice', 'StartPrice'];

/** The form as it came, with the price. The form's description only adds to the auction's own. */
export function auctionUpdatePreviewFields(
  formFields: readonly FormField[],
  price: number,
): readonly FormField[] {
  const textByName = new Map([
    ...formFields.map(({ fieldName, fieldText }) => [fieldName, fieldText] as const),
    ['mode', 'update'],
    ['BidOrBuyPrice', String(price)],
    ['StartPrice', String(price)],
    ['Description', ''],
    ['Description_rte', ''],
  ]);
  return [...textByName].map(([fieldName, fieldText]) => ({ fieldName, fieldText }));
}

export function isPriceInConfirmationFields(
  confirmationFields: readonly FormField[],
  price: number,
): boolean {
  const priceFields = confirmationFields.filter(({ fieldName }) =>
    PRICE_FIELD_NAMES.includes(fieldName),
  );
  return (
    priceFields.some(({ fieldName }) => fieldName === 'BidOrBuyPrice') &&
    priceFields.every(({ fieldText }) => fieldText === String(price))
  );
}

export async function sendAuctionPriceUpdate(
  session: PlatformSession,
  auctionId: string,
  price: number,
  isStillToSend: PageSyncSendingPlan['isStillToSend'],
): Promise<PlatformCallOutcome<true>> {
  const form = await sendAndRead(session, auctionUpdateFormRequest(auctionId), ({ bodyText }) =>
    readAuctionUpdateFormFields(bodyText),
  );
  if (!form.isSucceeded) return form;
  const previewFields = auctionUpdatePreviewFields(form.succeededValue, price);
  const confirmation = await sendAndRead(
    session,
    auctionUpdatePreviewRequest(previewFields),
    ({ bodyText }) => {
      const fields = readAuctionUpdateConfirmationFields(bodyText);
      return fields && isPriceInConfirmationFields(fields, price) ? fields : null;
    },
  );
  if (!confirmation.isSucceeded) return confirmation;
  return sendAndRead(
    session,
    { ...auctionUpdateSubmitRequest(confirmation.succeededValue), isStillToSend },
    ({ bodyText }) => isAuctionUpdateCompletedPage(bodyText) || null,
  );
}

import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { ImageToSendErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import type { PlatformTriageTable } from '#executor/platformSessions/triage/platformTriageTable.ts';
import { type ErrorNumberEntry, UNCONFIRMED_GUIDE_PREFIX } from '#shared/errors/numberedError.ts';
import { MercariTanomeruShippingErrorNumber } from './mercari/errors/mercariTanomeruShippingErrorNumber.ts';
import { MERCARI_RESPONSE_TRIAGE_TABLE } from './mercari/requests/mercariResponseTriageTable.ts';
import { MERCARI_SHOPS_RESPONSE_TRIAGE_TABLE } from './mercariShops/requests/mercariShopsResponseTriageTable.ts';
import { RakumaTradeMessageErrorNumber } from './rakuma/errors/rakumaReadingErrorNumber.ts';
import { RAKUMA_RESPONSE_TRIAGE_TABLE } from './rakuma/requests/rakumaResponseTriageTable.ts';
import { YahooAuctionAdapterErrorNumber } from './yahooAuction/errors/yahooAuctionErrorNumber.ts';
import { YAHOO_AUCTION_RESPONSE_TRIAGE_TABLE } from './yahooAuction/requests/yahooAuctionResponseTriageTable.ts';
import { YahooFurimaAdapterErrorNumber } from './yahooFurima/errors/yahooFurimaErrorNumber.ts';
import { YAHOO_FURIMA_RESPONSE_TRIAGE_TABLE } from './yahooFurima/requests/yahooFurimaResponseTriageTable.ts';

const TRIAGE_TABLES: readonly PlatformTriageTable[] = [
  MERCARI_RESPONSE_TRIAGE_TABLE,
  MERCARI_SHOPS_RESPONSE_TRIAGE_TABLE,
  RAKUMA_RESPONSE_TRIAGE_TABLE,
  YAHOO_AUCTION_RESPONSE_TRIAGE_TABLE,
  YAHOO_FURIMA_RESPONSE_TRIAGE_TABLE,
];

/** Refusals of Selvio's own that the seller can do something about. */
const REFUSALS_WITH_GUIDE: readonly ErrorNumberEntry[] = [
  MercariTanomeruShippingErrorNumber.TANOMERU_SHIPPING_CLASS_NOT_CHOSEN,
  MercariTanomeruShippingErrorNumber.TANOMERU_PRICE_BELOW_SHIPPING_FEE,
  MercariTanomeruShippingErrorNumber.TANOMERU_SHIPPING_CLASS_NOT_IN_MASTER,
  MercariTanomeruShippingErrorNumber.LISTED_TANOMERU_SHIPPING_CLASS_NOT_IN_MASTER,
  RakumaTradeMessageErrorNumber.MESSAGE_BODY_TOO_LONG,
  YahooFurimaAdapterErrorNumber.LISTING_EDITED_ONLY_IN_PLATFORM_APP,
  YahooAuctionAdapterErrorNumber.AUCTION_FORM_PRICE_NOT_SENT,
  JobErrorNumber.KEPT_LISTING_FIELD_NOT_OBSERVED,
  JobErrorNumber.FIRST_CREATION_REQUEST_TIME_NOT_WRITTEN,
  ImageToSendErrorNumber.WHITE_SQUARE_NOT_DRAWN,
];

/** The guide may hold the placeholder "{フリマの名前}". */
export function customerGuideOfPlatformErrorNumber(errorNumber: string): string | null {
  const row = TRIAGE_TABLES.flatMap(({ knownErrorResponses }) => knownErrorResponses).find(
    (one) => one.errorNumber === errorNumber && one.customerGuide !== undefined,
  );
  const refusal = REFUSALS_WITH_GUIDE.find(({ number }) => number === errorNumber);
  return row?.customerGuide ?? refusal?.customerGuide.replace(UNCONFIRMED_GUIDE_PREFIX, '') ?? null;
}

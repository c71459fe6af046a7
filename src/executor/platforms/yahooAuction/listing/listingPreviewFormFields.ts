import type { ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import type { SellFormTokens } from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { decideListingClosing, withoutPassedClosing } from './auctionClosingOutlook.ts';
import {
  ISTATUS_BY_CONDITION,
  locCdOf,
  SHIPSCHEDULE_BY_DURATION,
} from './yahooAuctionCodeTables.ts';

export type UploadedImage = {
  readonly imageUrl: string;
  readonly imageWidth: number | null;
  readonly imageHeight: number | null;
};

export type ListingPreviewInputs = {
  readonly sellFormTokens: Pick<SellFormTokens, 'formCrumb' | 'formSignature'>;
  /** In display order. */
  readonly uploadedImages: readonly UploadedImage[];
  readonly sentAt: Date;
};

type ListingToPreview = Pick<
  ListingToCreate,
  'title' | 'description' | 'condition' | 'shipping' | 'listingFields'
> & { readonly variants: readonly { readonly price: number }[] };

type FieldEntry = readonly [fieldName: string, fieldText: string];

const IMAGE_SLOTS = 10;
const OTHER_SHIP_METHOD = 'is_other_ship';
const SHIP_METHODS: readonly string[] = [
  'is_yahuneko_taqbin_ship',
  'is_yahuneko_taqbin_compact_ship',
  'is_yahuneko_nekoposu_ship',
  'is_jp_yupack_official_ship',
  'is_jp_yupacket_official_ship',
  'is_jp_yupacket_post_mini_official_ship',
  'is_jp_yupacket_plus_official_ship',
  OTHER_SHIP_METHOD,
];
const SIZED_SHIP_METHODS: readonly unknown[] = [
  'is_yahuneko_taqbin_ship',
  'is_jp_yupack_official_ship',
];

/** The selling form as a browser posts it: in its order, with two names that occur twice. */
export function listingPreviewFormFields(
  listing: ListingToPreview,
  inputs: ListingPreviewInputs,
): readonly FormField[] {
  return [
    ...frameEntriesOf(listing, inputs.sellFormTokens),
    ...imageEntriesOf(inputs.uploadedImages),
    ...contentEntriesOf(listing),
    ...shippingEntriesOf(listing),
    ...closingAndPriceEntriesOf(listing, inputs.sentAt),
  ].map(([fieldName, fieldText]) => ({ fieldName, fieldText }));
}

export function descriptionHtmlOf(description: string): string {
  return description
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#39;')
    .replace(/\r\n|\r|\n/g, '<br>');
}

function frameEntriesOf(
  { title, listingFields }: ListingToPreview,
  { formCrumb, formSignature }: ListingPreviewInputs['sellFormTokens'],
): readonly FieldEntry[] {
  return [
    ...emptyEntriesOf('aID', 'oldAID'),
    ['mode', 'submit'],
    ['category', textOf(listingFields.category_id)],
    ['md5', formSignature],
    ['.crumb', formCrumb],
    ['user_type', 'c'],
    ['tos', 'yes'],
    ['isDraftChecked', ''],
    ['saveIndex', '1'],
    ['info01', '-540'],
    ['info02', '5'],
    [
      'info03',
      'PDF Viewer|Chrome PDF Viewer|Chromium PDF Viewer|Microsoft Edge PDF Viewer|WebKit built-in PDF',
    ],
    ...emptyEntriesOf('appraisal_info', 'appraisal_select'),
    ['isY2S', '0'],
    ['y2sPattern', 'ineligible'],
    ...emptyEntriesOf('listing_type', 'y2s_product_id', 'y2s_department', 'y2s_category_id'),
    ...emptyEntriesOf('y2s_sub_category_id', 'y2s_brand_id', 'y2s_tmpType'),
    ...emptyEntriesOf('y2s_tmpAucBrandId', 'y2s_tmpSize'),
    ['isSodaAppraisalTarget', '0'],
    ['appraisal_code', ''],
    ['submitTipsDisp', '0'],
    ['fnavi', '1'],
    ['fleamarket', ''],
    ['nonpremium', '1'],
    ['pagetype', 'form'],
    ['anchorPos', ''],
    ['Duration', '7'],
    ['ypmOK', '1'],
    ['Quantity', '1'],
    ['minBidRating', '0'],
    ['badRatingRatio', 'yes'],
    ['AutoExtension', '1'],
    ['CloseEarly', 'yes'],
    ['ClosingTime', '22'],
    ['draftIndex', ''],
    ['auc_draft_title0', title],
    ['idx', '0'],
    ['thumbNail', ''],
  ];
}

function imageEntriesOf(uploadedImages: readonly UploadedImage[]): readonly FieldEntry[] {
  return Array.from({ length: IMAGE_SLOTS }, (_, index): readonly FieldEntry[] => {
    const image = uploadedImages[index];
    const slot = index + 1;
    return [
      [`image_comment${slot}`, ''],
      [`ImageFullPath${slot}`, textOf(image?.imageUrl)],
      [`ImageWidth${slot}`, textOf(image?.imageWidth)],
      [`ImageHeight${slot}`, textOf(image?.imageHeight)],
    ];
  }).flat();
}

function contentEntriesOf(listing: ListingToPreview): readonly FieldEntry[] {
  const { yahooAuction } = marketplaceOrigins();
  const descriptionHtml = descriptionHtmlOf(listing.description);
  return [
    ['auction_server', `${yahooAuction}/sell/jp`],
    ['uploadserver', new URL(yahooAuction).host],
    ['ImageCntMax', String(IMAGE_SLOTS)],
    ['ypoint', '0'],
    ['encode', 'utf-8'],
    ['Title', listing.title],
    ...emptyEntriesOf('catalog_id', 'catalog_jan_code', 'catalog_name', 'catalog_brand_id'),
    ...emptyEntriesOf('productSearchTitle', 'submit_maker_brand_id', 'brand_line_id'),
    ...emptyEntriesOf('is_appraisal_brand', 'has_shrink', 'is_shrink_required_for_appraisal'),
    ...emptyEntriesOf('item_segment_id', 'item_spec_size_id', 'item_spec_size_type'),
    ['istatus', ISTATUS_BY_CONDITION.get(listing.condition) ?? ''],
    ...emptyEntriesOf('box_condition', 'wrapping_paper_condition', 'accessories'),
    ['retpolicy', listing.listingFields.return_policy === true ? '1' : '0'],
    ['submit_description', 'html'],
    ['Description', descriptionHtml],
    ['Description_rte', descriptionHtml],
    ...emptyEntriesOf('Description_rte_work', 'Description_plain', 'Description_plain_work'),
  ];
}

function shippingEntriesOf({ shipping, listingFields }: ListingToPreview): readonly FieldEntry[] {
  const shipMethod = listingFields.ship_method;
  const isSized = SIZED_SHIP_METHODS.includes(shipMethod);
  const isOther = shipMethod === OTHER_SHIP_METHOD;
  const payer = shipping.payer === 'BUYER' ? 'buyer' : 'seller';
  return [
    ['shiptime', 'payment'],
    ['loc_cd', locCdOf(shipping.originPrefecture)],
    ['shipping', payer],
    ['shippinginput', 'now'],
    ['shipping_dummy', payer],
    ['itemsize', isSized ? textOf(listingFields.item_size) : ''],
    ['itemweight', isSized ? textOf(listingFields.item_weight) : ''],
    ...SHIP_METHODS.map((name): FieldEntry => [name, name === shipMethod ? 'yes' : '']),
    ['shipname1', isOther ? textOf(listingFields.ship_name) : ''],
    ['shipfee1', isOther && payer === 'buyer' ? halfWidthOf(listingFields.ship_fee) : ''],
    ['shipmethod_dummy', 'on'],
    ['shipschedule', SHIPSCHEDULE_BY_DURATION.get(shipping.duration) ?? ''],
  ];
}

function closingAndPriceEntriesOf(
  { listingFields, variants }: ListingToPreview,
  sentAt: Date,
): readonly FieldEntry[] {
  const request = {
    closingYmd: listingFields.closing_ymd,
    closingTime: listingFields.closing_time,
    periodDays: listingFields.period_days,
  };
  const { closingYmd, closingTime } = decideListingClosing(
    withoutPassedClosing(request, sentAt),
    sentAt,
  );
  const price = textOf(variants[0]?.price);
  return [
    ['ClosingYMD', closingYmd],
    ['ClosingTime', closingTime],
    ['submitUnixtime', String(Math.floor(sentAt.getTime() / 1000))],
    ['Duration', '1'],
    ['tmpClosingYMD', closingYmd],
    ['tmpClosingTime', closingTime],
    ['salesmode', 'buynow'],
    ['StartPrice', price],
    ['BidOrBuyPrice', price],
    ['ppayreg', listingFields.paypay_auto_charge === true ? '1' : '0'],
  ];
}

const emptyEntriesOf = (...fieldNames: readonly string[]): readonly FieldEntry[] =>
  fieldNames.map((fieldName) => [fieldName, '']);

/** A fee is typed as free text, often in full-width figures. */
const halfWidthOf = (value: unknown): string =>
  textOf(value).replace(/[０-９]/g, (figure) => figure.normalize('NFKC'));

const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

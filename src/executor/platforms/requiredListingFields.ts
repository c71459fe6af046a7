import {
  ListingFieldValueKind,
  type RequiredListingField,
} from '#executor/jobs/shared/listingTaskRecords.ts';

const { TEXT, NUMBER, TEXT_OR_NUMBER } = ListingFieldValueKind;

const REQUIRED_LISTING_FIELDS_OF_MERCARI: readonly RequiredListingField[] = [
  { fieldName: 'category_id', valueKind: TEXT },
  { fieldName: 'ship_method', valueKind: TEXT },
];

export const REQUIRED_LISTING_FIELDS_BY_PLATFORM = {
  MERCARI: REQUIRED_LISTING_FIELDS_OF_MERCARI,
  MERCARI_SHOPS: REQUIRED_LISTING_FIELDS_OF_MERCARI,
  RAKUMA: [
    { fieldName: 'category_id', valueKind: TEXT },
    { fieldName: 'size', valueKind: TEXT },
    { fieldName: 'delivery_method', valueKind: TEXT },
  ],
  YAHOO_FURIMA: [
    { fieldName: 'category_id', valueKind: NUMBER },
    { fieldName: 'ship_vendor', valueKind: TEXT },
  ],
  YAHOO_AUCTION: [
    { fieldName: 'category_id', valueKind: TEXT_OR_NUMBER },
    { fieldName: 'ship_method', valueKind: TEXT },
  ],
} as const satisfies Record<string, readonly RequiredListingField[]>;

/** The marketplaces whose payouts the executor reads, in the order in which screens show them. */
export const PAYOUT_READING_PLATFORM_CODES: readonly string[] = ['RAKUMA'];

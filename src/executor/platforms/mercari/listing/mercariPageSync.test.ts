import { expect, test } from 'vitest';
import {
  ContentItem,
  type ContentItemValue,
  DesiredPageAction,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  formFieldsOfRequest,
  sessionAnswering,
} from '#executor/platforms/mercari/testing/sessionAnswering.ts';
import { MercariImageSending } from './mercariImageSending.ts';
import { MercariPageSync } from './mercariPageSync.ts';
import {
  fixedShippingClassMasterSource,
  mercariShippingClassMasterOf,
} from './mercariShippingClassMaster.ts';

const ITEM_DETAIL = 'items/get';
const STATUS_UPDATE = 'items/update_status';
const LISTING_DETAIL = 'services/listing/v1/get_listing';
const LISTING_EDIT = 'items/edit';

const DETAIL = {
  itemName: '皿',
  itemDescription: '',
  price: '500',
  photos: [{ path: 'listed', url: 'https://static.test/1.jpg' }],
  itemConditionId: 3,
  itemCategoryId: 22,
  itemSizeId: 5,
  itemAttributeData: [
    { id: 'a', values: ['1', '2'] },
    { id: 'b', values: [] },
  ],
  shippingInfo: {
    shippingPayerId: 2,
    shippingDurationId: 1,
    shippingAreaId: 13,
    shippingMethodId: 14,
  },
};

const COLLECTED = {
  ...DETAIL,
  shippingInfo: {
    ...DETAIL.shippingInfo,
    shippingMethodId: 16,
    shippingClassId: 2,
    shippingFromAddress: { id: 8, prefecture: '北海道' },
  },
};

const refusal = { httpStatus: 400, body: { errors: [{ code: 'ValidationException' }] } };

function pageSyncWith(answers: Parameters<typeof sessionAnswering>[0] = {}) {
  const answering = sessionAnswering({
    [ITEM_DETAIL]: { body: { data: { status: 'on_sale', price: 500 } } },
    [STATUS_UPDATE]: { body: { data: { status: 'on_sale' } } },
    [LISTING_DETAIL]: { body: DETAIL },
    [LISTING_EDIT]: { body: { result: 'OK' } },
    ...answers,
  });
  const { session } = answering;
  const master = mercariShippingClassMasterOf({ classes: [{ id: 2, shippingFee: 700 }] });
  let tokenCount = 0;
  const pageSync = new MercariPageSync({
    session,
    imageSending: new MercariImageSending(session),
    editRequestTokens: { issueEditRequestToken: () => `token ${++tokenCount}` },
    shippingClassMasterSource: fixedShippingClassMasterSource(master),
  });
  return { ...answering, pageSync };
}

const page = (desiredPageAction = DesiredPageAction.KEEP): PageToSync => ({
  platformAccountId: '3',
  externalItemId: 'm1',
  urlId: null,
  listedVariations: [{ variationId: '1', externalVariantId: null }],
  pageSyncToSend: {
    desiredPageAction,
    isLowerOnly: false,
    variations: [],
    contentToSend: {
      title: '青い皿',
      description: null,
      condition: null,
      imagePaths: null,
      listingFields: null,
      shipping: null,
      variations: [],
      itemsSentToPlatform: [],
      itemsNotReflected: [],
      listingFieldNamesKeptFromOpenPage: [],
    },
    isWarningAccepted: false,
    shouldAcceptPlatformWarnings: false,
    consentedWarningKindCode: null,
    shouldDeleteProduct: false,
    lastSentListingFields: {},
    tradesAppliedToStock: [],
  },
});

const TITLE: ContentItemValue = { item: ContentItem.TITLE, title: '青い皿' };

function plan(
  changes: Partial<PageSyncSendingPlan>,
  pageItemValues: readonly ContentItemValue[] = [TITLE],
  variationItemValues: readonly ContentItemValue[] = [],
): PageSyncSendingPlan {
  return {
    hasProtectingSide: false,
    pageOperationToSend: null,
    quantitiesToSend: [],
    variationIdsToRemove: [],
    variationIdsToAdd: [],
    isContentSent: true,
    contentToSendOnPage: {
      pageItemValues,
      variations: [{ variationId: '1', itemValues: variationItemValues }],
    },
    isSentAcceptingWarning: false,
    priceComparison: null,
    listingFieldComparison: null,
    keptListingFieldNamesNotObserved: [],
    contentRefusal: null,
    sendingSides: [PageSyncSendingSide.SELLING],
    ...changes,
  };
}

test('an edit sends the listing back as it was read before, and reads it once', async () => {
  const { endpointsAsked, pageSync, requests } = pageSyncWith();
  expect(await pageSync.readPageBeforeSending(page())).toMatchObject({
    succeededValue: {
      variationReadings: [{ variationId: '1', quantity: null, price: 500 }],
      observedListingFields: { category_id: '22', size: '5' },
    },
  });
  expect(await pageSync.sendPageSync(page(), plan({}), [])).toMatchObject({ isSent: true });
  expect(endpointsAsked()).toEqual([ITEM_DETAIL, LISTING_DETAIL, LISTING_EDIT]);
  expect(formFieldsOfRequest(requests[2])).toMatchObject({
    name: '青い皿',
    description: '',
    price: '500',
    sales_fee: '50',
    size: '5',
    brand_name: '0',
    attributes: 'a=1%2C2',
    photo_1: 'listed',
    exhibit_token: 'token 1',
  });

  await pageSync.sendPageSync(page(), plan({ isSentAcceptingWarning: true }), []);
  expect(endpointsAsked().slice(3)).toEqual([LISTING_DETAIL, LISTING_EDIT]);
  expect(formFieldsOfRequest(requests[4])).toMatchObject({
    exhibit_token: 'token 2',
    _ignore_warning: 'true',
  });
});

const listingFields = (fields: Readonly<Record<string, unknown>>): ContentItemValue => ({
  item: ContentItem.LISTING_FIELDS,
  listingFields: fields,
});

test.each([
  [
    'a new category drops size and attributes',
    DETAIL,
    { category_id: '23', ship_method: '14' },
    {
      size: '0',
      attributes: '',
    },
  ],
  [
    'the same category keeps them',
    DETAIL,
    { category_id: '22', ship_method: '14', brand: null },
    {
      size: '5',
      attributes: 'a=1%2C2',
      brand_name: '0',
    },
  ],
  [
    'a collected parcel keeps its gross price',
    COLLECTED,
    { category_id: '22', ship_method: '16', ship_class: '0' },
    {
      price: '1200',
      sales_fee: '50',
      shipping_class: '2',
      address_id: '8',
      shipping_from_area: '1',
    },
  ],
  [
    'it keeps it without being collected too',
    COLLECTED,
    { category_id: '22', ship_method: '14' },
    {
      price: '1200',
      sales_fee: '120',
      shipping_from_area: '13',
    },
  ],
])('%s', async (_name, detail, fields, expected) => {
  const { pageSync, requests } = pageSyncWith({ [LISTING_DETAIL]: { body: detail } });
  await pageSync.sendPageSync(page(), plan({}, [listingFields(fields)]), []);
  expect(formFieldsOfRequest(requests.at(-1))).toMatchObject(expected);
});

test.each([
  [DesiredPageAction.END, {}, [STATUS_UPDATE], { isSent: true }],
  [DesiredPageAction.RESUME, {}, [STATUS_UPDATE, LISTING_DETAIL, LISTING_EDIT], { isSent: true }],
  [
    DesiredPageAction.RESUME,
    { [LISTING_EDIT]: refusal },
    [STATUS_UPDATE, LISTING_DETAIL, LISTING_EDIT],
    { isSent: false, pageOperationSentBeforeFailure: 'RESUME', failedSendingSides: ['SELLING'] },
  ],
  [
    DesiredPageAction.RESUME,
    { [STATUS_UPDATE]: { body: { data: { status: 'stop' } } } },
    [STATUS_UPDATE],
    { triage: { meaning: 'RESPONSE_CHANGED' }, pageOperationSentBeforeFailure: null },
  ],
] as const)('%s with content, answered %j', async (operation, answers, endpoints, outcome) => {
  const { endpointsAsked, pageSync } = pageSyncWith(answers);
  const sent = await pageSync.sendPageSync(
    page(operation),
    plan({ pageOperationToSend: operation }),
    [],
  );
  expect(sent).toMatchObject(outcome);
  expect(endpointsAsked()).toEqual(endpoints);
});

test('an ending is sent even when the content could not be', async () => {
  const content = [{ item: ContentItem.CONDITION, condition: 'UNSET' } as const];
  const { pageSync, requests } = pageSyncWith();
  const ending = plan({ pageOperationToSend: DesiredPageAction.END }, content);
  expect(await pageSync.sendPageSync(page(), ending, [])).toMatchObject({ isSent: true });
  expect(formFieldsOfRequest(requests[0])).toEqual({ item_id: 'm1', status: 'cancel' });
  await expect(pageSync.sendPageSync(page(), plan({}, content), [])).rejects.toThrow(
    'E-ADAPTER-107',
  );
});

test('what a page can not take is refused before any request', async () => {
  const { pageSync, requests } = pageSyncWith();
  const refused = [
    ['E-ADAPTER-103', plan({ variationIdsToAdd: ['2'] })],
    ['E-ADAPTER-108', plan({}, [], [{ item: ContentItem.SKU_CODE, skuCode: null }])],
    ['E-ADAPTER-110', plan({}, [listingFields({ category_id: '22' })])],
  ] as const;
  for (const [errorNumber, unsendable] of refused) {
    await expect(pageSync.sendPageSync(page(), unsendable, [])).rejects.toThrow(errorNumber);
  }
  expect(requests).toEqual([]);
});

test('a listing that was taken down on Mercari is gone, whatever was to be edited', async () => {
  const { endpointsAsked, pageSync } = pageSyncWith({
    [ITEM_DETAIL]: { body: { data: { status: 'cancel' } } },
  });
  expect(await pageSync.readPageBeforeSending(page())).toMatchObject({
    triage: { meaning: 'ALREADY_GONE' },
  });
  expect(endpointsAsked()).toEqual([ITEM_DETAIL]);
});

test.each([
  ['on_sale', { isRead: true, observationKind: 'OPEN' }],
  ['cancel', { isRead: true, observationKind: 'ABSENT' }],
  ['hidden', { isRead: false, triage: { meaning: 'RESPONSE_CHANGED' } }],
])('after an ending the page is %s', async (status, outcome) => {
  const { pageSync } = pageSyncWith({ [ITEM_DETAIL]: { body: { data: { status } } } });
  expect(await pageSync.rereadPage(page(DesiredPageAction.END))).toMatchObject(outcome);
  expect(await pageSync.checkPage(page())).toMatchObject(outcome);
});

import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { listingTaskBadgeOf } from '#screens/catalogue/product/listingStandings.ts';
import {
  CrossListingDisplayState,
  ListingState,
  ListingTaskState,
  PlatformAccountReleaseCause,
  ProductState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import {
  NeedsSettingKind,
  NeedsSettingReason,
  NeedsSettingSubjectKind,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import type {
  Attention,
  ListingPage,
  ListingSetting,
  ListingSwitch,
  ListingTask,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import {
  DetailOpeningWay,
  destinationLineActionOf,
  destinationPlatformMarkFactsOf,
  destinationStatusLineOf,
} from './destinationDisplay.ts';
import { draftProductBandViewOf } from './draftProduct.ts';
import { type ListingDestination, listingDestinationsOf } from './listingDestinations.ts';
import { listingStartViewOf } from './listingStart.ts';
import { needsSettingItemsOf } from './needsSettingItems.ts';
import { productStandingBadgeOf } from './productStanding.ts';

const PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
];
const ALL_FIELDS = { category_id: '1', ship_method: '1', size: 'M', delivery_method: '1' };

const NOW = new Date('2026-03-05T00:00:00Z');
const OPEN_PAGE = pageOf(PageState.OPEN);
const SWITCH_ON = switchOf({ isOn: true });
const FAILED_TASK = switchOf({ listingTask: { state: ListingTaskState.FAILED } as never }); // only its state counts

test.each<[string, Partial<ListingSetting> | null, object, object]>([
  [
    'an open page is on sale',
    { listingPages: [pageOf(PageState.ENDED), OPEN_PAGE] },
    { state: 'LISTED', isChecked: true, toggle: { kind: 'WITHDRAW' } },
    { text: '販売中', tone: 'on-sale' },
  ],
  [
    'a listing that failed says so',
    { listingPages: [pageOf(PageState.ENDED)], listingSwitches: [FAILED_TASK] },
    { state: 'SCHEDULED', isChecked: true },
    { text: '出品できませんでした', tone: 'danger' },
  ],
  [
    'a chosen marketplace names what is missing',
    { listingSwitches: [SWITCH_ON], listingFields: { ...ALL_FIELDS, category_id: null } },
    { state: 'CHOSEN', toggle: { kind: 'WITHDRAW' }, platformNeedsSettingCount: 1 },
    { text: '要設定 1 件・カテゴリ', tone: 'attention' },
  ],
  [
    'a withdrawn marketplace is chosen again on the screen first',
    {},
    { state: 'WITHDRAWN', isChecked: false, toggle: { kind: 'CHOOSE_ON_SCREEN' } },
    { text: '販売中', tone: 'plain' },
  ],
  [
    'an item under a lost account keeps the marketplace closed',
    { releaseCause: PlatformAccountReleaseCause.TAKEN_OVER, listingPages: [OPEN_PAGE] },
    { state: 'LISTED_ELSEWHERE', isChecked: false, toggle: null },
    { text: 'このフリマに出ています', tone: 'plain' },
  ],
  [
    'a cross-listing names its source',
    {
      listingSwitches: [
        switchOf({
          crossListingDisplay: {
            state: CrossListingDisplayState.CROSS_LISTING_CONFIRMED,
            sourcePlatformCode: 'RAKUMA',
          },
        }),
      ],
    },
    { state: 'WITHDRAWN' },
    { text: 'ラクマ連携で掲載中', tone: 'plain' },
  ],
  [
    'a marketplace without a setting can be chosen',
    null,
    { state: 'NOT_CHOSEN', toggle: { kind: 'CHOOSE', addsSelectedPlatform: false } },
    { text: '販売中', tone: 'plain' },
  ],
])('%s', (_, setting, expected, words) => {
  const destination = firstDestinationOf(productOf(setting ? [settingOf(setting)] : []));
  expect(destination).toMatchObject(expected);
  expect(destinationStatusLineOf(destination, NOW)).toMatchObject(words);
});

test.each([
  ['whose page has yet to end', OPEN_PAGE, { isWithdrawalAwaited: true }],
  ['that one size has left', pageOf(PageState.ENDED), { hasNeverListedSwitch: true }],
])('a marketplace %s can be chosen again', (_, page, special) => {
  const product = productOf([settingOf({ listingPages: [page] })]);
  const platformListingStates = product.platformListingStates.map((one) => ({
    ...one,
    ...special,
  }));
  expect(firstDestinationOf({ ...product, platformListingStates })).toMatchObject({
    isChecked: false,
    toggle: { kind: 'CHOOSE_ON_SCREEN' },
    toggleBlockedReason: null,
  });
});

test('nothing is missing of a bundle: no start lists it', () => {
  const withoutFields = settingOf({ listingSwitches: [SWITCH_ON], listingFields: {} });
  const bundlePage = { platformCode: 'MERCARI', components: [] };
  const product = { ...productOf([withoutFields]), bundlePage };
  expect(firstDestinationOf(product)).toMatchObject({ state: 'CHOSEN', needsSettingCount: 0 });
});

test('a listing says what it waits for', () => {
  const wordsOf = (
    setting: Partial<ListingSetting>,
    special: object,
    attentions: Attention[] = [],
  ) => {
    const product = productOf([settingOf(setting)]);
    const platformListingStates = product.platformListingStates.map((one) => ({
      ...one,
      ...special,
    }));
    const destination = firstDestinationOf({ ...product, attentions, platformListingStates });
    return destinationStatusLineOf(destination, NOW).text;
  };
  const onSale = { listingPages: [OPEN_PAGE] };
  expect(wordsOf(onSale, { isWithdrawalAwaited: true })).toBe('取り下げ待ち');
  expect(wordsOf(onSale, { isWithdrawalAwaited: true }, [loginAttentionOf(1)])).toBe(
    '取り下げ待ち・ログインが必要',
  );
  const waitingFor = (scheduledAt: Date) => ({
    listingSwitches: [
      // Nothing else counts.
      switchOf({ listingTask: { state: ListingTaskState.WAITING, scheduledAt } as never }),
    ],
  });
  expect(wordsOf(waitingFor(NOW), {}, [loginAttentionOf(1)])).toBe('出品待ち・ログインが必要');
  const evening = new Date('2026-03-05T10:26:00Z'); // 19:26 in Japan
  expect(wordsOf(waitingFor(evening), {})).toBe('3/5 19:26 に出品');
});

test.each<[string, ListingState | null, readonly Partial<ListingTask>[], string | undefined]>([
  [
    'the first time of several',
    ListingState.LISTING_CANDIDATE,
    [
      { state: ListingTaskState.FAILED, scheduledAt: NOW },
      { state: ListingTaskState.WAITING, scheduledAt: new Date('2026-03-06T10:26:00Z') },
      { state: ListingTaskState.WAITING, scheduledAt: new Date('2026-03-05T10:26:00Z') },
    ],
    '3/5 19:26 に出品',
  ],
  [
    'a plan for what was withdrawn',
    ListingState.WITHDRAWN,
    [{ state: ListingTaskState.IN_FLIGHT, scheduledAt: NOW }],
    '出品処理中',
  ],
  [
    'what sells already',
    ListingState.ON_SALE,
    [{ state: ListingTaskState.WAITING, scheduledAt: NOW }],
    '販売中',
  ],
  ['nothing', null, [], undefined],
])('the head of a product tells %s', (_, listingState, tasks, label) => {
  const listingSwitches = tasks.map((listingTask) =>
    switchOf({ listingTask: listingTask as never }),
  ); // only its state and its time count
  const product = { ...productOf([settingOf({ listingSwitches })]), listingState };
  expect(productStandingBadgeOf(product, NOW)?.label).toBe(label);
});

test('with little room, a plan tells its time today, and else its day', () => {
  const now = new Date('2026-03-05T01:00:00Z');
  const timeTexts = ['2026-03-05T12:00:00Z', '2026-03-05T15:00:00Z'].map(
    (time) =>
      listingTaskBadgeOf({ state: ListingTaskState.WAITING, scheduledAt: new Date(time) }, now)
        .timeText,
  );
  expect(timeTexts).toEqual(['21:00', '3/6']);
});

test.each<[ListingState, string]>([
  [ListingState.PAUSED, '在庫なし'],
  [ListingState.AWAITING_STOCK, '在庫なし'],
  [ListingState.ON_SALE, '販売中'],
])('the head of a sold product that is %s says what the list says', (listingState, label) => {
  const variations = [{ variationId: 1, name: null, stock: 0 } as never]; // nothing else counts
  const product = { ...productOf([settingOf({})]), listingState, variations };
  expect(productStandingBadgeOf(product, NOW)?.label).toBe(label);
});

test.each<[string, Partial<ProductDetail>, string]>([
  [
    'of a product in the trash',
    { state: ProductState.TRASHED },
    'ゴミ箱にある商品は、出品先を変更できません。',
  ],
  [
    'of a bundle that is sold elsewhere',
    { bundlePage: { platformCode: 'RAKUMA', components: [] } },
    'まとめ商品は、ほかのフリマに出品できません。',
  ],
  [
    'where the seller doesn’t sell',
    { platformListingStates: [] },
    'このフリマは利用するフリマに選ばれていません。設定の「利用するフリマ」で選んでください。',
  ],
])('the check box %s says why it does nothing', (_, special, reason) => {
  const destination = firstDestinationOf({ ...productOf([settingOf({})]), ...special });
  expect(destination.toggleBlockedReason).toBe(reason);
});

test('the seller’s marketplaces stand in the seller’s order, before the others', () => {
  const product = productOf([
    settingOf({ platformCode: 'YAHOO_AUCTION', listingPages: [OPEN_PAGE] }),
  ]);
  const codes = ['YAHOO_FURIMA', 'YAHOO_AUCTION', 'MERCARI', 'RAKUMA'];
  const platforms = codes.map((platformCode) => ({ platformCode, platformName: platformCode }));
  expect(destinationsOf(product, { platforms }).map((one) => one.platformCode)).toEqual([
    'RAKUMA',
    'MERCARI',
    'YAHOO_AUCTION',
    'YAHOO_FURIMA',
  ]);
});

const MISSING_NAME = needsSettingOf(NeedsSettingReason.PRODUCT_NAME_EMPTY);
const MISSING_FIELD = needsSettingOf(NeedsSettingReason.REQUIRED_LISTING_FIELD_MISSING);

test('a missing name counts on every marketplace, but is one thing to set', () => {
  const product = {
    ...productOf([
      settingOf({ listingSwitches: [SWITCH_ON] }),
      settingOf({
        platformCode: 'RAKUMA',
        listingSwitches: [{ ...SWITCH_ON, listingSwitchId: 2 }],
        listingFields: { ...ALL_FIELDS, size: ' ' },
      }),
    ]),
    needsSettings: [
      MISSING_NAME,
      { ...MISSING_NAME, subjectId: 2 },
      { ...MISSING_FIELD, subjectId: 2 },
    ],
  };
  const destinations = destinationsOf(product);
  expect(
    destinations.map((one) => [
      one.platformCode,
      one.needsSettingCount,
      one.platformNeedsSettingItemNames,
    ]),
  ).toEqual([
    ['RAKUMA', 2, ['サイズ']],
    ['MERCARI', 1, []],
  ]);
  expect(needsSettingItemsOf(destinations, product).map((item) => item.itemName)).toEqual([
    '商品名',
    'サイズ',
  ]);
  expect(listingStartViewOf(destinations, product).blockedReason).toBe('要設定が 2 件あります');
});

test.each([
  ['not typed yet is one thing to set, in the product', 0, [[null, 'PRODUCT_CONTENT']]],
  [
    'too low is explained for each marketplace',
    200,
    [
      [expect.any(String), 'PLATFORM_PRICE'],
      [expect.any(String), 'PLATFORM_PRICE'],
    ],
  ],
])('a price %s', (_, basePrice, expectedItems) => {
  const tooLow = needsSettingOf(NeedsSettingReason.PRICE_BELOW_PLATFORM_MINIMUM);
  const product = {
    ...productOf([
      settingOf({ listingSwitches: [SWITCH_ON] }),
      settingOf({
        platformCode: 'RAKUMA',
        listingSwitches: [{ ...SWITCH_ON, listingSwitchId: 2 }],
      }),
    ]),
    basePrice,
    needsSettings: [tooLow, { ...tooLow, subjectId: 2 }],
  };
  const items = needsSettingItemsOf(destinationsOf(product), product);
  expect(items.map((item) => [item.reasonText, item.destination.kind])).toEqual(expectedItems);
});

test('a shipping method that needs a size names it as missing', () => {
  const namesFor = (listingFields: object) => {
    const product = productOf([
      settingOf({
        listingSwitches: [SWITCH_ON],
        listingFields: { ...ALL_FIELDS, ...listingFields },
      }),
    ]);
    return needsSettingItemsOf(destinationsOf(product), product).map((item) => item.itemName);
  };
  expect(namesFor({ ship_method: '16' })).toEqual(['たのメル便のサイズ']);
  expect(namesFor({ ship_method: '16', ship_class: '2' })).toEqual([]);
});

test('several variations wait until each has a name, which is missing once', () => {
  const itemsWith = (name: string | null) => {
    const settings = ['MERCARI', 'RAKUMA'].map((platformCode) =>
      settingOf({ platformCode, listingSwitches: [SWITCH_ON] }),
    );
    const product = {
      ...productOf(settings),
      variations: [name, '青'].map((one, variationId) => ({ variationId, name: one, stock: 1 })),
    };
    return needsSettingItemsOf(destinationsOf(product), product).map((item) => item.itemName);
  };
  expect(itemsWith(null)).toEqual(['種類名']);
  expect(itemsWith('赤')).toEqual([]);
});

test('a start lists where nothing is missing, and tells what it leaves out', () => {
  const product = {
    ...productOf([
      settingOf({ listingSwitches: [SWITCH_ON] }),
      settingOf({ platformCode: 'RAKUMA', platformAccountId: 2, listingSwitches: [SWITCH_ON] }),
    ]),
    attentions: [loginAttentionOf(2)],
  };
  const destinations = destinationsOf(product);
  expect(listingStartViewOf(destinations, product)).toEqual({
    targetPlatformCodes: ['MERCARI'],
    targetText: 'メルカリに出品します',
    blockedReason: null,
    heldBackNotices: [{ platformCode: 'RAKUMA', text: 'ログインしていないため出品していません' }],
  });
  const [rakuma] = destinations;
  expect(
    rakuma && destinationLineActionOf(rakuma, product, DetailOpeningWay.SCROLL_TO_TABLE_LINE),
  ).toEqual({ kind: 'log-in' });
  expect(rakuma && destinationPlatformMarkFactsOf(rakuma)).toMatchObject({
    state: 'listing-candidate',
    needsLogin: true,
  });
});

test.each<[string, ProductDetail, string | undefined]>([
  ['without a marketplace', productOf([settingOf({})]), 'CHOOSE_LISTING_DESTINATIONS'],
  [
    'without stock',
    { ...productOf([settingOf({ listingSwitches: [SWITCH_ON] })]), variations: [] },
    'ADD_STOCK',
  ],
  [
    'without a category',
    productOf([settingOf({ listingSwitches: [SWITCH_ON], listingFields: {} })]),
    'FILL_NEEDS_SETTINGS',
  ],
  [
    'without a category on one of two marketplaces',
    productOf([
      settingOf({ listingSwitches: [SWITCH_ON] }),
      settingOf({ platformCode: 'RAKUMA', listingSwitches: [SWITCH_ON], listingFields: {} }),
    ]),
    'FILL_NEEDS_SETTINGS',
  ],
  [
    'without a login',
    {
      ...productOf([settingOf({ listingSwitches: [SWITCH_ON] })]),
      attentions: [loginAttentionOf(1)],
    },
    'LOG_IN_TO_LISTING_DESTINATIONS',
  ],
  ['with everything', productOf([settingOf({ listingSwitches: [SWITCH_ON] })]), 'READY_TO_LIST'],
  [
    'that was listed once',
    productOf([settingOf({ listingPages: [pageOf(PageState.ENDED)] })]),
    undefined,
  ],
])('what a product %s needs next, as long as it is a draft', (_, product, phase) => {
  const view = draftProductBandViewOf({ product, isContentAutoSavedWhileDraft: true });
  expect(view?.phase).toBe(phase);
});

test('a login that is gone on this PC holds back what is to be done before the server misses it', () => {
  const loggedOut = {
    loginStatus: LoginStatus.LOGGED_OUT,
    accountQuestion: null,
    reloginRequest: null,
  };
  const isHeldBack = (special: Partial<ListingSetting>, isWithdrawalAwaited = false) => {
    const product = productOf([settingOf({ listingSwitches: [SWITCH_ON], ...special })]);
    const platformListingStates = product.platformListingStates.map((one) => ({
      ...one,
      isWithdrawalAwaited,
    }));
    return destinationsOf(
      { ...product, platformListingStates },
      { reportedLoginByPlatformCode: new Map([['MERCARI', loggedOut]]) },
    ).find(({ platformCode }) => platformCode === 'MERCARI')?.isAwaitingLogin;
  };
  expect(isHeldBack({})).toBe(true);
  const onSale = { listingPages: [pageOf(PageState.OPEN)] };
  expect(isHeldBack(onSale)).toBe(false);
  expect(isHeldBack(onSale, true)).toBe(true);
  expect(isHeldBack({ ...onSale, isPriceAwaited: true })).toBe(true);
});

function destinationsOf(
  product: ProductDetail,
  special: Partial<Parameters<typeof listingDestinationsOf>[0]> = {},
): readonly ListingDestination[] {
  return listingDestinationsOf({
    product,
    platforms: PLATFORMS,
    platformCodesWithAccountQuestion: [],
    platformCodesChosenOnScreen: [],
    abilities: {
      canAddSelectedPlatforms: false,
      canRemoveFromDestinations: true,
      canWithdraw: true,
    },
    ...special,
  });
}

function firstDestinationOf(product: ProductDetail): ListingDestination {
  const destination = destinationsOf(product).find((one) => one.platformCode === 'MERCARI');
  if (!destination) throw new Error('no destination');
  return destination;
}

function productOf(listingSettings: readonly ListingSetting[]): ProductDetail {
  return {
    state: ProductState.ACTIVE,
    variations: [{ variationId: 1, name: null, stock: 1 }],
    bundlePage: null,
    platformListingStates: ['RAKUMA', 'MERCARI'].map((platformCode) => ({
      platformCode,
      isOn: true,
      listingState: ListingState.ON_SALE,
      hasNeverListedSwitch: false,
      hasSaleAfterWithdrawal: false,
    })),
    listingSettings,
  } as unknown as ProductDetail; // the rules read nothing else
}

function settingOf(special: Partial<ListingSetting>): ListingSetting {
  return {
    listingSettingId: 1,
    platformCode: 'MERCARI',
    platformAccountId: 1,
    releaseCause: null,
    listingFields: ALL_FIELDS,
    listingSwitches: [switchOf({})],
    listingPages: [],
    ...special,
  } as ListingSetting; // the rules read nothing else
}

function switchOf(special: Partial<ListingSwitch>): ListingSwitch {
  return {
    listingSwitchId: 1,
    variationId: 1,
    isOn: false,
    listingTask: null,
    ...special,
  };
}

function pageOf(state: PageState): ListingPage {
  return { listingPageId: 1, state, publicUrl: null } as ListingPage; // the rules read nothing else
}

function loginAttentionOf(platformAccountId: number): Attention {
  return { kind: AttentionKind.WAITING_FOR_LOGIN, platformAccountId } as Attention; // no more is read
}

function needsSettingOf(reason: NeedsSettingReason) {
  return {
    kind: NeedsSettingKind.UNLISTED_CONTENT_NOT_SENDABLE,
    serverKindText: '',
    subjectKind: NeedsSettingSubjectKind.LISTING_SWITCH,
    subjectId: 1,
    reasons: [reason],
    serverReasonTexts: [reason],
  };
}

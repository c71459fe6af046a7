import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  canTurnOnListing,
  choosePageToShow,
  crossListingDisplayOfListingSetting,
  findListingSettingOf,
  mismatchPageCaptionOf,
  unregisteredAccountPagesOf,
} from './listingQueries.ts';
import {
  CrossListingDisplayState,
  ListingOrigin,
  ListingTaskState,
  PageStopCause,
  PlatformAccountReleaseCause,
} from './listingStateEnums.ts';
import type { ListingPage, ListingSetting, ListingSwitch } from './productDetail.ts';

const { OPEN, PAUSED, ENDED } = PageState;

test.each<[string, [PageState, number][], number | undefined]>([
  [
    'the first one that has not ended',
    [
      [ENDED, 5],
      [OPEN, 3],
      [PAUSED, 9],
    ],
    3,
  ],
  [
    'the newest when all have ended',
    [
      [ENDED, 5],
      [ENDED, 12],
      [ENDED, 7],
    ],
    12,
  ],
  ['none without pages', [], undefined],
])('of several pages, %s is shown', (_, pages, shownPageId) => {
  expect(choosePageToShow(pages.map(([state, id]) => pageOf(state, id)))?.listingPageId).toBe(
    shownPageId,
  );
});

test('a caption stands where it isn’t plain which item differs', () => {
  expect(mismatchPageCaptionOf(pageOf(PAUSED), 1)).toBe('公開停止中の出品');
  expect(mismatchPageCaptionOf(pageOf(OPEN), 2)).toBe('販売中の出品');
  expect(mismatchPageCaptionOf(pageOf(OPEN), 1)).toBeNull();
});

test('a released account is no place to list on, but its items are still told', () => {
  const releaseCause = PlatformAccountReleaseCause.TAKEN_OVER;
  const lostPage = { ...pageOf(OPEN), isUnregisteredAccountPage: true };
  const settings = [settingOf({ releaseCause, listingPages: [lostPage, pageOf(ENDED)] })];
  expect(findListingSettingOf(settings, 'MERCARI')).toBeNull();
  expect(unregisteredAccountPagesOf(settings, 'MERCARI')).toEqual([
    { listingPage: lostPage, releaseCause },
  ]);
});

const LISTING_TASK = {
  listingTaskId: 1,
  state: ListingTaskState.FAILED,
  listingOrigin: ListingOrigin.MANUAL,
  scheduledAt: new Date(0),
  failureErrorNumber: null,
};

test.each<[string, Partial<ListingSetting>, boolean]>([
  ['after all its items have ended', { listingPages: [pageOf(ENDED)] }, true],
  ['beside a paused item', { listingPages: [pageOf(PAUSED)] }, false],
  [
    'while one of its variations is being listed',
    { listingSwitches: [switchOf({}), switchOf({ listingTask: LISTING_TASK })] },
    false,
  ],
])('whether a listing can be turned on %s', (_, setting, canBeTurnedOn) => {
  expect(canTurnOnListing(settingOf(setting), switchOf({}))).toBe(canBeTurnedOn);
});

test.each([
  ['can be listed beside the others when nothing else lists it', true],
  ['joins a page of all variations by itself', false],
])('a variation that is on but not on sale %s', (_, isListingCandidate) => {
  const listedVariations = [{ variationId: 2, isRemoved: false }];
  const setting = settingOf({ listingPages: [{ ...pageOf(OPEN), listedVariations }] as never }); // no more is read
  const switchListingState = { isListingCandidate, isAwaitingStock: false, isNeverListed: false };
  expect(canTurnOnListing(setting, switchOf({ isOn: true, switchListingState }))).toBe(
    isListingCandidate,
  );
});

test('a confirmed cross-listing tells more than one that is being confirmed', () => {
  const [unconfirmed, confirmed] = [
    CrossListingDisplayState.CROSS_LISTING_UNCONFIRMED,
    CrossListingDisplayState.CROSS_LISTING_CONFIRMED,
  ].map((state) => switchOf({ crossListingDisplay: { state, sourcePlatformCode: 'MERCARI' } }));
  const listingSwitches = [unconfirmed, switchOf({}), confirmed].flatMap((one) => one ?? []);
  expect(crossListingDisplayOfListingSetting({ listingSwitches })).toBe(
    confirmed?.crossListingDisplay,
  );
});

function pageOf(state: PageState, listingPageId = 1): ListingPage {
  return {
    listingPageId,
    state,
    stopCause: PageStopCause.NONE,
    externalItemId: 'm1',
    publicUrl: null,
    isUnregisteredAccountPage: false,
    itemsNotReflectedOnOpenPage: [],
    priceMismatch: null,
    listingFieldMismatch: null,
  };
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

function settingOf(special: Partial<ListingSetting>): ListingSetting {
  return {
    platformCode: 'MERCARI',
    releaseCause: null,
    listingSwitches: [switchOf({})],
    listingPages: [],
    ...special,
  } as ListingSetting; // the rules read nothing else
}

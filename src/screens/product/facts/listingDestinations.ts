import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  loginWaitingPlatformStandingsOf,
  PlatformLoginStanding,
  type StandingOfPlatform,
} from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  NO_REPORTED_PLATFORM_LOGINS,
  type ReportedPlatformLogins,
} from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  crossListingDisplayOfListingSetting,
  crossListingTextOf,
  findListingSettingOf,
  findListingTaskOf,
  isShownThroughOther as isSwitchShownThroughOther,
  platformListingStateOf,
} from '#screens/catalogue/product/listingQueries.ts';
import { ListingState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  ListingSetting,
  ListingSwitch,
  ListingTask,
  PlatformListingState,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import {
  hasListingSwitchOn,
  isCheckedListingDestinationState,
  isListedOnReleasedAccountOf,
  isStartCandidate,
  ListingDestinationState,
  listingDestinationStateOf,
} from './listingDestinationState.ts';
import { isProductLevelNeedsSetting, needsSettingItemsOfDestination } from './needsSettingItems.ts';
import { attentionOfListing } from './platformRefusals.ts';

/** What a press on the check box of a marketplace does. */
export enum ListingDestinationToggleKind {
  CHOOSE = 'CHOOSE',
  /** Ticks a withdrawn marketplace on the screen only: the server hears of it with the start. */
  CHOOSE_ON_SCREEN = 'CHOOSE_ON_SCREEN',
  UNCHOOSE_ON_SCREEN = 'UNCHOOSE_ON_SCREEN',
  REMOVE_FROM_DESTINATIONS = 'REMOVE_FROM_DESTINATIONS',
  WITHDRAW = 'WITHDRAW',
}

export type ListingDestinationToggle =
  | {
      readonly kind: ListingDestinationToggleKind.CHOOSE;
      /** The seller doesn't sell on this marketplace yet. */
      readonly addsSelectedPlatform: boolean;
    }
  | {
      readonly kind: ListingDestinationToggleKind.REMOVE_FROM_DESTINATIONS;
      readonly listingSettingId: number;
    }
  | {
      readonly kind:
        | ListingDestinationToggleKind.CHOOSE_ON_SCREEN
        | ListingDestinationToggleKind.UNCHOOSE_ON_SCREEN
        | ListingDestinationToggleKind.WITHDRAW;
    };

export enum ListingDestinationStatusKind {
  LISTING_STATE = 'LISTING_STATE',
  LISTING_TASK = 'LISTING_TASK',
  NOT_LISTED_YET = 'NOT_LISTED_YET',
  CONNECTING_TO_LISTING = 'CONNECTING_TO_LISTING',
  LISTED_ELSEWHERE = 'LISTED_ELSEWHERE',
}

export type ListingDestinationStatus =
  | {
      readonly kind: ListingDestinationStatusKind.LISTING_STATE;
      readonly listingState: ListingState;
    }
  | {
      readonly kind: ListingDestinationStatusKind.LISTING_TASK;
      readonly listingTask: ListingTask;
    }
  | {
      readonly kind:
        | ListingDestinationStatusKind.NOT_LISTED_YET
        | ListingDestinationStatusKind.CONNECTING_TO_LISTING
        | ListingDestinationStatusKind.LISTED_ELSEWHERE;
    };

/** A marketplace on which the product is listed or can be. */
export type ListingDestination = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly listingSettingId: number | null;
  readonly state: ListingDestinationState;
  readonly isChecked: boolean;
  readonly hasListingSwitchOn: boolean;
  readonly toggle: ListingDestinationToggle | null;
  /** While there is one, the toggle does nothing. */
  readonly toggleBlockedReason: string | null;
  readonly status: ListingDestinationStatus | null;
  readonly needsSettingCount: number;
  /** Without what is set for all marketplaces together. */
  readonly platformNeedsSettingCount: number;
  readonly platformNeedsSettingItemNames: readonly string[];
  /** It is to be withdrawn, and the marketplace refuses. */
  readonly isWithdrawalFailing: boolean;
  /** Still to be ended by the main PC. */
  readonly isWithdrawalAwaited: boolean;
  readonly isAwaitingLogin: boolean;
  readonly awaitedLoginStanding: StandingOfPlatform | null;
  readonly hasAccountQuestion: boolean;
  /** It stands in the fold "ほかのフリマ". */
  readonly isInOtherPlatforms: boolean;
  readonly isShownThroughOther: boolean;
  /** The item, or one of its variations, is shown there through another marketplace. */
  readonly crossListing: {
    readonly display: NonNullable<ListingSwitch['crossListingDisplay']>;
    readonly text: string;
  } | null;
};

export type ListingDestinationsInput = {
  readonly product: ProductDetail;
  /** In the order of the screen. */
  readonly platforms: readonly { readonly platformCode: string; readonly platformName: string }[];
  readonly platformCodesWithAccountQuestion: readonly string[];
  readonly reportedLoginByPlatformCode?: ReportedPlatformLogins;
  /** Checked, but not sent yet. */
  readonly platformCodesChosenOnScreen: readonly string[];
  /** What the screen can ask of the server. */
  readonly abilities: {
    readonly canAddSelectedPlatforms: boolean;
    readonly canRemoveFromDestinations: boolean;
    readonly canWithdraw: boolean;
  };
};

export const PLATFORM_NOT_SELECTED_REASON =
  'このフリマは利用するフリマに選ばれていません。設定の「利用するフリマ」で選んでください。';

/** The marketplaces of the seller come first, in the seller's order, and the fold last. */
export function listingDestinationsOf(
  input: ListingDestinationsInput,
): readonly ListingDestination[] {
  const selectedCodes = input.product.platformListingStates.map((state) => state.platformCode);
  const rankOf = ({ isInOtherPlatforms, platformCode }: ListingDestination): number => {
    if (isInOtherPlatforms) return Number.MAX_SAFE_INTEGER;
    const index = selectedCodes.indexOf(platformCode);
    return index < 0 ? selectedCodes.length : index;
  };
  return input.platforms
    .map((platform) => destinationOf(platform, input))
    .sort((one, other) => rankOf(one) - rankOf(other));
}

/** False where the seller is logged in with an account that has yet to be added to Selvio. */
export function isLoginNeededDestination({
  isAwaitingLogin,
  awaitedLoginStanding,
}: Pick<ListingDestination, 'isAwaitingLogin' | 'awaitedLoginStanding'>): boolean {
  return (
    isAwaitingLogin &&
    awaitedLoginStanding?.standing !== PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED
  );
}

/** A marketplace where the withdrawal only cancelled a plan doesn't stay chosen. */
export function removalAfterWithdrawalOf({
  state,
  hasListingSwitchOn,
  listingSettingId,
}: Pick<ListingDestination, 'state' | 'hasListingSwitchOn' | 'listingSettingId'>): {
  readonly listingSettingId: number;
} | null {
  return state === ListingDestinationState.CHOSEN &&
    !hasListingSwitchOn &&
    listingSettingId !== null
    ? { listingSettingId }
    : null;
}

function destinationOf(
  { platformCode, platformName }: ListingDestinationsInput['platforms'][number],
  input: ListingDestinationsInput,
): ListingDestination {
  const { product } = input;
  const listingSetting = findListingSettingOf(product.listingSettings, platformCode);
  const platformListingState = platformListingStateOf(product.platformListingStates, platformCode);
  const isSelectedPlatform = platformListingState !== null;
  const state = listingDestinationStateOf(
    listingSetting,
    platformListingState,
    isListedOnReleasedAccountOf(product.listingSettings, platformCode),
  );
  const isChosenOnScreen = input.platformCodesChosenOnScreen.includes(platformCode);
  const isChecked =
    isCheckedListingDestinationState(state) ||
    (state === ListingDestinationState.WITHDRAWN && isChosenOnScreen);
  const toggle = toggleOf(state, listingSetting, { isSelectedPlatform, isChosenOnScreen });
  const switches = listingSetting?.listingSwitches ?? [];
  const isShownThroughOther = switches.length > 0 && switches.every(isSwitchShownThroughOther);
  const toStart = { platformCode, isChecked, state, isShownThroughOther };
  const items = needsSettingItemsOfDestination(toStart, product);
  const platformItems = items.filter((item) => !isProductLevelNeedsSetting(item));
  const hasAttention = (kind: AttentionKind) =>
    attentionOfListing(kind, listingSetting, product) !== null;
  // The server takes minutes to miss a login that this PC knows to be gone.
  const isLoggedOutHere =
    input.reportedLoginByPlatformCode?.get(platformCode)?.loginStatus === LoginStatus.LOGGED_OUT;
  const isWithdrawalAwaited = platformListingState?.isWithdrawalAwaited === true;
  const isAnythingAwaited =
    isStartCandidate(toStart) ||
    state === ListingDestinationState.SCHEDULED ||
    isWithdrawalAwaited ||
    listingSetting?.isPriceAwaited === true;
  const isAwaitingLogin =
    hasAttention(AttentionKind.WAITING_FOR_LOGIN) || (isLoggedOutHere && isAnythingAwaited);
  const isSwitchedOn = listingSetting !== null && hasListingSwitchOn(listingSetting);
  return {
    platformCode,
    platformName,
    listingSettingId: listingSetting?.listingSettingId ?? null,
    state,
    isChecked,
    hasListingSwitchOn: isSwitchedOn,
    toggle,
    toggleBlockedReason:
      toggle && blockedReasonOf(toggle, input, { platformCode, isSelectedPlatform }),
    status: statusOf(state, listingSetting, platformListingState),
    needsSettingCount: items.length,
    platformNeedsSettingCount: platformItems.length,
    platformNeedsSettingItemNames: [...new Set(platformItems.map((item) => item.itemName))],
    isWithdrawalFailing: hasAttention(AttentionKind.WITHDRAWAL_FAILED),
    isWithdrawalAwaited,
    isAwaitingLogin,
    awaitedLoginStanding: isAwaitingLogin
      ? awaitedLoginStandingOf(platformCode, input.reportedLoginByPlatformCode)
      : null,
    hasAccountQuestion: input.platformCodesWithAccountQuestion.includes(platformCode),
    isInOtherPlatforms:
      !isSelectedPlatform &&
      (state === ListingDestinationState.WITHDRAWN || state === ListingDestinationState.NOT_CHOSEN),
    isShownThroughOther,
    crossListing:
      state === ListingDestinationState.LISTED
        ? null
        : crossListingOf(listingSetting, input.platforms),
  };
}

function toggleOf(
  state: ListingDestinationState,
  listingSetting: ListingSetting | null,
  {
    isSelectedPlatform,
    isChosenOnScreen,
  }: { readonly isSelectedPlatform: boolean; readonly isChosenOnScreen: boolean },
): ListingDestinationToggle | null {
  switch (state) {
    case ListingDestinationState.CONNECTING_TO_LISTING:
    case ListingDestinationState.LISTED_ELSEWHERE:
      return null;
    case ListingDestinationState.NOT_CHOSEN:
      return {
        kind: ListingDestinationToggleKind.CHOOSE,
        addsSelectedPlatform: !isSelectedPlatform,
      };
    case ListingDestinationState.WITHDRAWN:
      return {
        kind: isChosenOnScreen
          ? ListingDestinationToggleKind.UNCHOOSE_ON_SCREEN
          : ListingDestinationToggleKind.CHOOSE_ON_SCREEN,
      };
    case ListingDestinationState.CHOSEN:
      return listingSetting && !hasListingSwitchOn(listingSetting)
        ? {
            kind: ListingDestinationToggleKind.REMOVE_FROM_DESTINATIONS,
            listingSettingId: listingSetting.listingSettingId,
          }
        : { kind: ListingDestinationToggleKind.WITHDRAW };
    case ListingDestinationState.LISTED:
    case ListingDestinationState.SCHEDULED:
      return { kind: ListingDestinationToggleKind.WITHDRAW };
  }
}

function blockedReasonOf(
  toggle: ListingDestinationToggle,
  { product, abilities }: Pick<ListingDestinationsInput, 'product' | 'abilities'>,
  {
    platformCode,
    isSelectedPlatform,
  }: { readonly platformCode: string; readonly isSelectedPlatform: boolean },
): string | null {
  if (product.state === ProductState.TRASHED) {
    return 'ゴミ箱にある商品は、出品先を変更できません。';
  }
  if (product.bundlePage && product.bundlePage.platformCode !== platformCode) {
    return 'まとめ商品は、ほかのフリマに出品できません。';
  }
  switch (toggle.kind) {
    case ListingDestinationToggleKind.CHOOSE:
      return toggle.addsSelectedPlatform && !abilities.canAddSelectedPlatforms
        ? PLATFORM_NOT_SELECTED_REASON
        : null;
    case ListingDestinationToggleKind.REMOVE_FROM_DESTINATIONS:
      return abilities.canRemoveFromDestinations
        ? null
        : 'この画面では、まだ出品先から外せません。';
    case ListingDestinationToggleKind.WITHDRAW:
      return abilities.canWithdraw ? null : 'この画面では、出品を取り下げられません。';
    case ListingDestinationToggleKind.CHOOSE_ON_SCREEN:
    case ListingDestinationToggleKind.UNCHOOSE_ON_SCREEN:
      return isSelectedPlatform ? null : PLATFORM_NOT_SELECTED_REASON;
  }
}

function statusOf(
  state: ListingDestinationState,
  listingSetting: ListingSetting | null,
  platformListingState: PlatformListingState | null,
): ListingDestinationStatus | null {
  const listingState = platformListingState?.listingState ?? null;
  switch (state) {
    case ListingDestinationState.CONNECTING_TO_LISTING:
      return { kind: ListingDestinationStatusKind.CONNECTING_TO_LISTING };
    case ListingDestinationState.LISTED_ELSEWHERE:
      return { kind: ListingDestinationStatusKind.LISTED_ELSEWHERE };
    case ListingDestinationState.SCHEDULED: {
      const listingTask = listingSetting && findListingTaskOf(listingSetting);
      return (
        listingTask && {
          kind: ListingDestinationStatusKind.LISTING_TASK,
          listingTask,
        }
      );
    }
    case ListingDestinationState.CHOSEN:
      return listingState === ListingState.AWAITING_STOCK || listingState === ListingState.SOLD_OUT
        ? { kind: ListingDestinationStatusKind.LISTING_STATE, listingState }
        : { kind: ListingDestinationStatusKind.NOT_LISTED_YET };
    case ListingDestinationState.LISTED:
    case ListingDestinationState.WITHDRAWN:
    case ListingDestinationState.NOT_CHOSEN:
      return listingState && { kind: ListingDestinationStatusKind.LISTING_STATE, listingState };
  }
}

function awaitedLoginStandingOf(
  platformCode: string,
  reportedLogins: ReportedPlatformLogins = NO_REPORTED_PLATFORM_LOGINS,
): StandingOfPlatform | null {
  return loginWaitingPlatformStandingsOf([platformCode], reportedLogins).get(platformCode) ?? null;
}

function crossListingOf(
  listingSetting: ListingSetting | null,
  platforms: ListingDestinationsInput['platforms'],
): ListingDestination['crossListing'] {
  const display = listingSetting && crossListingDisplayOfListingSetting(listingSetting);
  return (
    display && {
      display,
      text: crossListingTextOf(display, platformNameOf(display.sourcePlatformCode, platforms)),
    }
  );
}

import { DecidingStatusTone } from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { LOGIN_NEEDED_STATE_TEXT } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type { NeedsSettingDestination } from '#screens/catalogue/product/needsSettingReasons.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { isListingFailed } from '../facts/destinationDisplay.ts';
import type { ListingDestination } from '../facts/listingDestinations.ts';
import {
  HELD_BACK_FOR_SETTING_TEXT,
  ListingStartBlockKind,
  type ListingStartView,
  listingStartBlockKindOf,
  listingStartViewOf,
  START_NOT_CONNECTED_REASON,
} from '../facts/listingStart.ts';
import { needsSettingItemsOf } from '../facts/needsSettingItems.ts';

export enum ListingDecidingOperationKind {
  START_LISTING = 'START_LISTING',
  /** Goes on to the next of the products that were made together. */
  START_LISTING_AND_STEP = 'START_LISTING_AND_STEP',
  STEP_TO_NEXT_PRODUCT = 'STEP_TO_NEXT_PRODUCT',
}

export type ListingDecidingBandInputs = {
  readonly destinations: readonly ListingDestination[];
  readonly product: ProductDetail;
  readonly canStartListing: boolean;
  /** Text that is saved only by its button. What is being saved doesn't count: the start waits for it. */
  readonly hasTextAwaitingButton: boolean;
  readonly isSending: boolean;
  readonly nextCreatedProductId: number | null;
  /** Since the screen was opened. */
  readonly hasStartedListing: boolean;
};

export type ListingDecidingStatus = {
  readonly text: string;
  readonly tone: DecidingStatusTone;
  readonly supplement: string | null;
  readonly supplementTone: DecidingStatusTone;
  /** A press on the status leads there. */
  readonly needsSettingDestination: NeedsSettingDestination | null;
  /** A press on the status opens this marketplace. */
  readonly failedPlatformCode: string | null;
};

export type ListingDecidingOperation = {
  readonly kind: ListingDecidingOperationKind;
  readonly label: string;
  /** While there is one, a press only shows it. */
  readonly unavailableReason: string | null;
  readonly isSending: boolean;
  readonly targetPlatformCodes: readonly string[];
};

export type ListingDecidingBandContent = {
  readonly status: ListingDecidingStatus;
  readonly operation: ListingDecidingOperation;
};

/** What the band under the marketplaces says, and what its button does. */
export function listingDecidingBandOf(
  inputs: ListingDecidingBandInputs,
): ListingDecidingBandContent {
  const { destinations, product, isSending, nextCreatedProductId } = inputs;
  const start = listingStartViewOf(destinations, product);
  if (start.targetText !== null) return bandWithTargetsOf(inputs, start, start.targetText);
  if (inputs.hasStartedListing && nextCreatedProductId !== null) {
    return {
      status: statusOf('出品を受け付けました', {
        supplement: 'メイン PC が順に出品します',
        supplementTone: DecidingStatusTone.PLAIN,
      }),
      operation: {
        kind: ListingDecidingOperationKind.STEP_TO_NEXT_PRODUCT,
        label: '次の商品へ',
        unavailableReason: null,
        isSending,
        targetPlatformCodes: [],
      },
    };
  }
  const reason = inputs.canStartListing
    ? (start.blockedReason ?? '出品先を選んでください')
    : START_NOT_CONNECTED_REASON;
  const status = inputs.canStartListing
    ? statusWithoutTargetOf(destinations, product, reason)
    : statusOf(reason);
  const unavailableReason = status.failedPlatformCode === null ? reason : status.text;
  return { status, operation: startOperationOf(inputs, unavailableReason, []) };
}

function bandWithTargetsOf(
  inputs: ListingDecidingBandInputs,
  { heldBackNotices, targetPlatformCodes }: ListingStartView,
  targetText: string,
): ListingDecidingBandContent {
  const unavailableReason = reasonHoldingStartOf(inputs);
  return {
    status: statusOf(targetText, {
      supplement: unavailableReason ?? heldBackTextOf(heldBackNotices, inputs.destinations),
    }),
    operation: startOperationOf(inputs, unavailableReason, targetPlatformCodes),
  };
}

function reasonHoldingStartOf({
  canStartListing,
  hasTextAwaitingButton,
}: ListingDecidingBandInputs): string | null {
  if (!canStartListing) return START_NOT_CONNECTED_REASON;
  return hasTextAwaitingButton ? '変更を保存すると出品できます' : null;
}

function startOperationOf(
  { isSending, nextCreatedProductId }: ListingDecidingBandInputs,
  unavailableReason: string | null,
  targetPlatformCodes: readonly string[],
): ListingDecidingOperation {
  const hasNextProduct = nextCreatedProductId !== null;
  const label = hasNextProduct ? '出品して次へ' : '出品する';
  return {
    kind: hasNextProduct
      ? ListingDecidingOperationKind.START_LISTING_AND_STEP
      : ListingDecidingOperationKind.START_LISTING,
    label: isSending ? '出品しています…' : label,
    unavailableReason,
    isSending,
    targetPlatformCodes,
  };
}

function heldBackTextOf(
  heldBackNotices: ListingStartView['heldBackNotices'],
  destinations: readonly ListingDestination[],
): string | null {
  const [notice, ...furtherNotices] = heldBackNotices;
  if (!notice) return null;
  if (furtherNotices.length > 0) return `ほか ${heldBackNotices.length} つは出品しません`;
  const platformName =
    destinations.find((one) => one.platformCode === notice.platformCode)?.platformName ??
    PLATFORM_FALLBACK_NAME;
  return notice.text === HELD_BACK_FOR_SETTING_TEXT
    ? `${platformName}は要設定があります`
    : `${platformName}は${LOGIN_NEEDED_STATE_TEXT}`;
}

function statusWithoutTargetOf(
  destinations: readonly ListingDestination[],
  product: ProductDetail,
  reason: string,
): ListingDecidingStatus {
  switch (listingStartBlockKindOf(destinations, product)) {
    case ListingStartBlockKind.NEEDS_SETTING:
      return needsSettingStatusOf(destinations, product) ?? statusOf(reason);
    case ListingStartBlockKind.ALL_CHOSEN_ALREADY_LISTED:
      return failureStatusOf(destinations) ?? statusOf(reason);
    default:
      return statusOf(reason);
  }
}

function needsSettingStatusOf(
  destinations: readonly ListingDestination[],
  product: ProductDetail,
): ListingDecidingStatus | null {
  const items = needsSettingItemsOf(destinations, product);
  const [first] = items;
  if (!first) return null;
  return statusOf(`要設定 ${items.length} 件`, {
    tone: DecidingStatusTone.ATTENTION,
    supplement:
      items.length === 1 ? first.itemName : `${first.itemName} ほか ${items.length - 1} 件`,
    supplementTone: DecidingStatusTone.PLAIN,
    needsSettingDestination: first.destination,
  });
}

/** Only says what to do: the marketplace's own line tells that the listing failed. */
function failureStatusOf(
  destinations: readonly ListingDestination[],
): ListingDecidingStatus | null {
  const failed = destinations.find(isListingFailed);
  if (!failed) return null;
  return statusOf('理由を見て再試行してください', {
    tone: DecidingStatusTone.DANGER,
    failedPlatformCode: failed.platformCode,
  });
}

function statusOf(
  text: string,
  special: Partial<ListingDecidingStatus> = {},
): ListingDecidingStatus {
  return {
    text,
    tone: DecidingStatusTone.PLAIN,
    supplement: null,
    supplementTone: DecidingStatusTone.ATTENTION,
    needsSettingDestination: null,
    failedPlatformCode: null,
    ...special,
  };
}

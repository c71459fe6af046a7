import {
  listingPlatformsSentenceOf,
  sellingAgainNoteOf,
} from '#screens/attentions/stockReturnAnswer.ts';
import { sortInSellerOrder } from '#screens/catalogue/fields/sellerOrder.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  isSellingNewStock,
  type VariationStock,
} from '#screens/catalogue/product/detailSectionValues.ts';
import { ListingExclusionReason } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { StockRestoration } from '#screens/catalogue/product/productEdits.ts';
import {
  noticeOfListingSwitchTurnedOn,
  UNKNOWN_UNMET_CONDITION_TEXT,
} from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import type { StockRestored } from '#screens/server/product/productDetailScreenServer.ts';

/** What the seller wants of a variation whose stock comes back from 0. */
export enum StockRestorationAnswer {
  LIST_ON_CHOSEN_PLATFORMS = 'LIST_ON_CHOSEN_PLATFORMS',
  RESTORE_STOCK_ONLY = 'RESTORE_STOCK_ONLY',
}

type NamedCode = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

export type StockRestorationChoices = {
  readonly choosablePlatforms: readonly (NamedCode & { readonly listingSwitchId: number })[];
  readonly releasedAccountPlatforms: readonly NamedCode[];
  /** They sell the stock whether the seller chooses them or not. */
  readonly platformsWithPage: readonly NamedCode[];
};

export type StockRestorationSending =
  | { readonly isAllowed: true; readonly stockRestoration: StockRestoration }
  | { readonly isAllowed: false; readonly blockedReason: string };

export const RELEASED_ACCOUNT_REASON = '解除したアカウント';

/** The marketplaces on which the variation is switched on. */
export function stockRestorationChoicesOf(
  listingSwitches: VariationStock['listingSwitches'],
  platforms: readonly NamedPlatform[],
): StockRestorationChoices {
  const switchesOn = sortInSellerOrder(
    listingSwitches.filter((one) => one.isOn),
    platforms,
  );
  const namedCodeOf = ({ platformCode }: { readonly platformCode: string }) => ({
    platformCode,
    platformName: platformNameOf(platformCode, platforms),
  });
  return {
    choosablePlatforms: switchesOn
      .filter((one) => !one.isPlatformAccountReleased)
      .map((one) => ({ listingSwitchId: one.listingSwitchId, ...namedCodeOf(one) })),
    releasedAccountPlatforms: switchesOn
      .filter((one) => one.isPlatformAccountReleased)
      .map(namedCodeOf),
    platformsWithPage: switchesOn.filter(isSellingNewStock).map(namedCodeOf),
  };
}

export function releasedAccountNoteOf({
  releasedAccountPlatforms,
}: StockRestorationChoices): string | null {
  const names = namesOf(releasedAccountPlatforms);
  return names && `${names}: 解除したアカウントのフリマは再出品できません`;
}

export function keptPageNoteOf({ platformsWithPage }: StockRestorationChoices): string | null {
  return sellingAgainNoteOf(platformsWithPage.map(({ platformName }) => platformName));
}

export function stockRestorationSendingOf(
  {
    answer,
    stockAfter,
    chosenListingSwitchIds,
  }: {
    readonly answer: StockRestorationAnswer;
    readonly stockAfter: number;
    readonly chosenListingSwitchIds: ReadonlySet<number>;
  },
  choices: StockRestorationChoices,
): StockRestorationSending {
  const isListing = answer === StockRestorationAnswer.LIST_ON_CHOSEN_PLATFORMS;
  const listingSwitchIdsToList = isListing
    ? chosenPlatformsOf(choices, chosenListingSwitchIds).map((one) => one.listingSwitchId)
    : [];
  return isListing && listingSwitchIdsToList.length === 0
    ? { isAllowed: false, blockedReason: '出品するフリマを選んでください。' }
    : { isAllowed: true, stockRestoration: { stockBefore: 0, stockAfter, listingSwitchIdsToList } };
}

export function chosenListingPlatformsSentenceOf(
  choices: StockRestorationChoices,
  chosenListingSwitchIds: ReadonlySet<number>,
): string | null {
  return listingPlatformsSentenceOf(
    chosenPlatformsOf(choices, chosenListingSwitchIds).map(({ platformName }) => platformName),
  );
}

/** Where the variation was not listed although the seller chose it, and why. */
export function stockRestoredExclusionLinesOf(
  { excludedListingSwitches }: Pick<StockRestored, 'excludedListingSwitches'>,
  { choosablePlatforms }: StockRestorationChoices,
): readonly string[] {
  return excludedListingSwitches.map((excluded) => {
    const { listingSwitchId } = excluded;
    const platform = choosablePlatforms.find((one) => one.listingSwitchId === listingSwitchId);
    const name = platform?.platformName ?? `出品スイッチ ${listingSwitchId}`;
    return `${name}: ${exclusionTextOf(excluded)}`;
  });
}

function namesOf(platforms: readonly NamedCode[]): string | null {
  return platforms.map(({ platformName }) => platformName).join('・') || null;
}

function chosenPlatformsOf(
  { choosablePlatforms }: StockRestorationChoices,
  chosenListingSwitchIds: ReadonlySet<number>,
): StockRestorationChoices['choosablePlatforms'] {
  return choosablePlatforms.filter((one) => chosenListingSwitchIds.has(one.listingSwitchId));
}

function exclusionTextOf({
  exclusionReason,
  unmetExistenceConditions,
}: StockRestored['excludedListingSwitches'][number]): string {
  switch (exclusionReason) {
    case ListingExclusionReason.LISTING_TASK_CANNOT_EXIST:
      return noticeOfListingSwitchTurnedOn({
        listingTaskId: null,
        unmetExistenceConditions,
      }).reasonTexts.join('');
    case ListingExclusionReason.ALREADY_ON_SALE:
      return 'すでに出品中です。';
    case ListingExclusionReason.LISTING_IN_PROGRESS:
      return '出品の処理中です。';
    // A newer server may know more reasons.
    default:
      return UNKNOWN_UNMET_CONDITION_TEXT;
  }
}

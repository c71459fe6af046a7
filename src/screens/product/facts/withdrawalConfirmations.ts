import type {
  Confirmation,
  ConfirmationSection,
} from '#screens/catalogue/confirmations/confirmation.ts';
import {
  CountConfirmationStage,
  type RequestedCountConfirmation,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import {
  WITHDRAWAL_EXCLUSION_TEXTS,
  type WithdrawalExclusionReason,
} from '#screens/catalogue/notices/operationResultPolicy.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { PressAnswer } from '#screens/kit/notices/answerPress.ts';

// Some marketplaces delete the whole page of a product that is withdrawn, with its likes and views.

export const PLATFORM_WITHDRAWAL_BUTTON_LABEL = 'まとめて取り下げる';

export function productDeletingPageCountChangedTitleOf(platformName: string): string {
  return `削除される${platformName}の商品の数が変わりました`;
}

export function withdrawalDescriptionOf(platformName: string): string {
  return `${platformName}の商品の削除は元に戻せません。`;
}

export function descriptionOfStage(stage: CountConfirmationStage, description: string): string {
  return stage === CountConfirmationStage.COUNT_CHANGED
    ? `再度ご確認ください。${description}`
    : description;
}

export function productDeletingPageSectionsOf(
  pageCount: number,
  platformName: string,
): readonly ConfirmationSection[] {
  if (pageCount === 0) return [];
  const heading = `${platformName}の商品ごと削除されます（お気に入り・閲覧の記録も消えます）`;
  return [{ heading, lines: [`${pageCount} ページ`] }];
}

/** What the server asks before it withdraws; null when no page would be deleted. */
export function productDeletingWithdrawalConfirmationOf(
  { stage, count }: RequestedCountConfirmation,
  platformName: string,
): Confirmation | null {
  if (count === 0) return null;
  return {
    title:
      stage === CountConfirmationStage.COUNT_CHANGED
        ? productDeletingPageCountChangedTitleOf(platformName)
        : `${platformName}の商品が削除されます`,
    description: descriptionOfStage(stage, withdrawalDescriptionOf(platformName)),
    sections: productDeletingPageSectionsOf(count, platformName),
    confirmLabel: WITHDRAW_LABEL,
  };
}

/** The count that the seller confirms with a withdrawal; null when no page would be deleted. */
export function productDeletingPageCountMarkerOf(
  product: Pick<ProductDetail, 'productDeletingPageCountsOnPlatformWithdrawal'>,
  platformCode: string,
): number | null {
  const entry = product.productDeletingPageCountsOnPlatformWithdrawal?.find(
    (one) => one.platformCode === platformCode,
  );
  return entry?.productDeletingPageCount || null;
}

export function platformWithdrawalConfirmationOf(
  platformName: string,
  productDeletingPageCount = 0,
): Confirmation {
  return {
    title: `${platformName}の出品をすべて取り下げますか？`,
    description: productDeletingPageCount > 0 ? withdrawalDescriptionOf(platformName) : '',
    sections: productDeletingPageSectionsOf(productDeletingPageCount, platformName),
    confirmLabel: WITHDRAW_LABEL,
  };
}

/** For a marketplace where nothing is on sale. */
export function destinationRemovalConfirmationOf(
  platformName: string,
  isPlanned: boolean,
): Confirmation {
  return {
    title: `${platformName}を出品先から外しますか？`,
    description: isPlanned ? `${platformName}への出品の予定も取り消します。` : '',
    sections: [],
    confirmLabel: '出品先から外す',
  };
}

export function withdrawalOrderedOf(platformName: string): PressAnswer {
  return { orderedText: `${platformName}の出品を取り下げます` };
}

/** Takes the variation where the product has several. */
export function listingSwitchWithdrawalConfirmationOf(
  platformName: string,
  variation: {
    readonly variationName: string;
    readonly isOtherVariationListed: boolean;
  } | null = null,
): Confirmation {
  return {
    title: variation
      ? `${platformName}で${variation.variationName}の出品を取り下げますか？`
      : `${platformName}の出品を取り下げますか？`,
    description: variation?.isOtherVariationListed ? 'ほかの種類は出品したままです。' : '',
    sections: [],
    confirmLabel: WITHDRAW_LABEL,
  };
}

/** With a single listing its own button is enough. */
export function isPlatformWithdrawalOffered(
  { state, listingSettings }: Pick<ProductDetail, 'state' | 'listingSettings'>,
  platformCode: string,
  canWithdraw: boolean,
): boolean {
  const switchesOn = listingSettings
    .filter((setting) => setting.platformCode === platformCode && setting.releaseCause === null)
    .flatMap((setting) => setting.listingSwitches.filter((one) => one.isOn));
  return canWithdraw && state === ProductState.ACTIVE && switchesOn.length >= 2;
}

/** Each reason once, with the error number of the first listing that it kept. */
export function withdrawalExclusionNoticesOf({
  excludedListingSwitches,
}: {
  readonly excludedListingSwitches: readonly {
    readonly exclusionReason: WithdrawalExclusionReason;
    readonly errorNumber: string;
  }[];
}): readonly CustomerNotice[] {
  const exclusionsByReason = Map.groupBy(excludedListingSwitches, (one) => one.exclusionReason);
  return [...exclusionsByReason].flatMap(([reason, [first]]) =>
    first ? [{ text: WITHDRAWAL_EXCLUSION_TEXTS[reason], errorNumber: first.errorNumber }] : [],
  );
}

const WITHDRAW_LABEL = '取り下げる';

import {
  type OverrideSaveDecision,
  OverrideSaveKind,
} from '#screens/catalogue/fields/overrideFieldPolicy.ts';
import type { DetailPlatform } from '#screens/catalogue/product/productDetail.ts';
import type { ListingSettingEdit } from '#screens/catalogue/product/productEdits.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { FailedServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** What a marketplace can have in place of the product's own. */
export enum ListingSettingOverrideItem {
  TITLE = 'TITLE',
  DESCRIPTION = 'DESCRIPTION',
}

export function listingSettingOverrideEditOf(
  overrideItem: ListingSettingOverrideItem,
  decision: OverrideSaveDecision,
): ListingSettingEdit {
  const text = decision.kind === OverrideSaveKind.SET_OVERRIDE ? decision.overrideText : null;
  switch (overrideItem) {
    case ListingSettingOverrideItem.TITLE:
      return { titleOverride: text };
    case ListingSettingOverrideItem.DESCRIPTION:
      return { descriptionOverride: text };
  }
}

/** What the marketplace lets the seller choose. */
export function listingSettingEditOffersOf(
  platformCode: string,
  detailPlatforms: readonly DetailPlatform[],
): { readonly imageSelectionLimit: number | null; readonly canChooseAutoRelist: boolean } {
  const platform = detailPlatforms.find((one) => one.platformCode === platformCode);
  return {
    imageSelectionLimit: platform?.hasImageSelection ? platform.maxImageCount : null,
    canChooseAutoRelist: platform?.hasExpiry ?? false,
  };
}

export function listingSettingEditFailureNoticeOf(
  answer: FailedServerAnswer,
  platformName: string,
): CustomerNotice {
  return failureNoticeOf(answer, { platformName });
}

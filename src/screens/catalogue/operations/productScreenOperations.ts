import {
  AttentionQuestionKind,
  type BundleRequestQuestionKind,
  type ListingFieldMismatchResolutionChoice,
  type PriceMismatchResolutionChoice,
  type UncertainListingResolutionChoice,
  type WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type {
  ListingSettingEdit,
  StockRestoration,
} from '#screens/catalogue/product/productEdits.ts';
import {
  ScreenOperation,
  type ScreenOperationReference,
  screenOperationWithValues,
} from './screenOperation.ts';

type AnswerChoiceByQuestion = {
  readonly [AttentionQuestionKind.LISTING_TASK_WARNING]: WarningAnswerChoice;
  readonly [AttentionQuestionKind.PAGE_CONTENT_WARNING]: WarningAnswerChoice;
  readonly [AttentionQuestionKind.UNCERTAIN_LISTING]: UncertainListingResolutionChoice;
};

export const ATTENTION_ANSWER_SCREEN_OPERATIONS: {
  readonly [Kind in keyof AnswerChoiceByQuestion]: Readonly<
    Record<AnswerChoiceByQuestion[Kind], ScreenOperation>
  >;
} = {
  [AttentionQuestionKind.LISTING_TASK_WARNING]: {
    SEND_AS_IS: ScreenOperation.LIST_DESPITE_WARNING,
    WITHHOLD: ScreenOperation.STOP_LISTING_ON_WARNING,
  },
  [AttentionQuestionKind.PAGE_CONTENT_WARNING]: {
    SEND_AS_IS: ScreenOperation.REFLECT_DESPITE_WARNING,
    WITHHOLD: ScreenOperation.STOP_REFLECTING_ON_WARNING,
  },
  [AttentionQuestionKind.UNCERTAIN_LISTING]: {
    RELIST: ScreenOperation.LIST_UNCERTAIN_AGAIN,
    LINK_LISTING: ScreenOperation.LINK_UNCERTAIN_TO_PAGE,
    WITHDRAW: ScreenOperation.STOP_UNCERTAIN_LISTING,
  },
};

export const BUNDLE_DECLINE_SCREEN_OPERATIONS: Readonly<
  Record<BundleRequestQuestionKind, ScreenOperation>
> = {
  REPLY_AWAITED: ScreenOperation.DECLINE_BUNDLE_REQUEST,
  PAGE_CONFIRMATION_AWAITED: ScreenOperation.REGISTER_BUNDLE_REQUEST_DECLINED,
};

export const PRICE_MISMATCH_SCREEN_OPERATIONS: Readonly<
  Record<PriceMismatchResolutionChoice, ScreenOperation>
> = {
  REVERT_TO_SELVIO_PRICE: ScreenOperation.RESTORE_PLATFORM_PRICE,
  COPY_PLATFORM_PRICE: ScreenOperation.ADOPT_PLATFORM_PRICE,
};

export const LISTING_FIELD_MISMATCH_SCREEN_OPERATIONS: Readonly<
  Record<ListingFieldMismatchResolutionChoice, ScreenOperation>
> = {
  MATCH_PLATFORM_TO_SELVIO: ScreenOperation.MATCH_PLATFORM_FIELDS,
  IMPORT_TO_SELVIO: ScreenOperation.ADOPT_PLATFORM_FIELDS,
};

export function attentionAnswerScreenOperationOf<Kind extends keyof AnswerChoiceByQuestion>(
  questionKind: Kind,
  choice: AnswerChoiceByQuestion[Kind],
  platformName: string,
): ScreenOperationReference {
  return screenOperationWithValues(ATTENTION_ANSWER_SCREEN_OPERATIONS[questionKind][choice], {
    platformName,
  });
}

export function listingSettingEditScreenOperationOf(edit: ListingSettingEdit): ScreenOperation {
  if (edit.autoRelistChoice !== undefined) return ScreenOperation.CHANGE_AUTO_RELIST;
  return edit.selectedProductImageIds === undefined
    ? ScreenOperation.SAVE_PLATFORM_CONTENT_OVERRIDES
    : ScreenOperation.SAVE_PLATFORM_IMAGES;
}

export function productOrganizationScreenOperationOf(change: {
  readonly isPinned?: boolean;
  readonly memo?: string;
  readonly tagNames?: readonly string[];
  readonly variationOrder?: readonly number[];
}): ScreenOperation {
  if (change.isPinned !== undefined) return ScreenOperation.CHANGE_PIN;
  if (change.memo !== undefined) return ScreenOperation.SAVE_MEMO;
  return change.tagNames === undefined
    ? ScreenOperation.CHANGE_VARIATION_ORDER
    : ScreenOperation.CHANGE_TAGS;
}

export function stockRestorationScreenOperationOf({
  listingSwitchIdsToList,
}: Pick<StockRestoration, 'listingSwitchIdsToList'>): ScreenOperation {
  return listingSwitchIdsToList.length > 0
    ? ScreenOperation.RESTORE_STOCK_AND_LIST
    : ScreenOperation.RESTORE_STOCK_ONLY;
}

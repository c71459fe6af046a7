import * as z from 'zod/mini';
import type { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import type { WithdrawalExclusionReason } from '#screens/catalogue/notices/operationResultPolicy.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { ListingSettingUsage } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  AiGenerationOutcome,
  AiTitleShorteningOutcome,
  DeletionMethod,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { ListingExclusionReason } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { PlatformAccount, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type {
  ListingSettingEdit,
  ProductContentEdit,
  ProductToCreate,
  RemovedPlatformPrice,
  StockRestoration,
  VariationToAdd,
} from '#screens/catalogue/product/productEdits.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import type { ContentTemplate } from '#screens/catalogue/settings/contentTemplateForm.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import type { ThisDevice } from '#screens/session/screenHost/screenHostKind.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

type Answer<DoneBody, RefusalDetails = unknown> = Promise<ServerAnswer<DoneBody, RefusalDetails>>;

// Without an operation that may be missing, the screen does without what needs it.

export type ListingScreenServerPort = {
  readonly createProduct: (
    creation: {
      /** In the order in which the seller lined them up. */
      readonly photos: readonly Blob[];
      readonly productToCreate: ProductToCreate;
      readonly shouldGenerateWithAi?: boolean;
      /** A creation that is sent again under its id makes no second product. */
      readonly creatingRequestId: string;
      readonly contentTemplateId?: number | null;
    },
    screenOperation: ScreenOperationReference,
  ) => Answer<{ readonly productId: number }>;
  readonly readProduct: (
    productId: number,
    screenOperation: ScreenOperationReference,
  ) => Answer<ProductDetail>;
  readonly createListingSetting: (productId: number, platformCode: string) => Answer<null>;
  readonly editListingFields: (
    listingSettingId: number,
    fieldValues: Readonly<Record<string, unknown>>,
  ) => Answer<null>;
  readonly turnOnListingSwitch: (listingSwitchId: number) => Answer<{
    readonly listingTaskId: number | null;
    /** Why no listing was planned. */
    readonly unmetExistenceConditions: readonly UnmetExistenceCondition[];
  }>;
  readonly startProductListing: (
    productId: number,
    platformCodes: readonly string[],
    scheduledAt?: Date,
  ) => Answer<ListingStartAnswer>;
  readonly removeListingSetting?: (
    listingSettingId: number,
  ) => Answer<null, { readonly listingSettingUsages: readonly ListingSettingUsage[] }>;
  readonly switchPlatformOperatingDevice: (
    thisDevice: ThisDevice,
    shouldTakeOver: boolean,
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly addSelectedPlatforms?: (
    platformCodes: readonly string[],
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly addPlatformAccount: (
    platformCode: string,
    asked: {
      readonly askedAccount: { readonly externalAccountId: string; readonly displayName: string };
      readonly question: PlatformAccountQuestion;
    },
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly readSelectedPlatforms?: () => Answer<readonly SelectedPlatform[]>;
  readonly readPlatformAccounts: (
    screenOperation: ScreenOperationReference,
  ) => Answer<readonly PlatformAccount[]>;
};

export const selectedPlatform = record({
  platformCode: z.string(),
  platformName: z.string(),
  isLaunched: z.boolean(),
});
export type SelectedPlatform = RecordOf<typeof selectedPlatform>;

/** What became of the start on each marketplace. The reasons are the server's words. */
export const listingStartAnswer = record({
  platformOutcomes: listOf(
    record({
      platformCode: z.string(),
      /** Null when the marketplace was accepted. */
      refusalReason: z.nullable(z.string()),
      errorNumber: z.nullable(z.string()),
      needsSettingReasons: listOf(z.string()),
      listingSwitchOutcomes: listOf(
        record({
          listingTaskId: z.nullable(z.int()),
          refusalReason: z.nullable(z.string()),
          errorNumber: z.nullable(z.string()),
          unmetExistenceConditions: listOf(z.string()),
        }),
      ),
    }),
  ),
});
export type ListingStartAnswer = RecordOf<typeof listingStartAnswer>;

// Counts and page endings that the seller hasn't confirmed are refused, and the refusal asks for them.

export type ProductDetailServerPort = {
  readonly turnOffListingSwitch: (
    listingSwitchId: number,
    confirmedPageCount: number | null,
  ) => Answer<null>;
  readonly startProductRelisting: (
    productId: number,
    relisting: {
      readonly platformCode: string;
      readonly creatingRequestId: string;
      readonly isDrawbackConfirmed: boolean;
    },
  ) => Answer<{ readonly bulkOperationId: number; readonly isAlreadyStarted: boolean }>;
  readonly withdrawProduct: (
    productId: number,
    withdrawn: {
      readonly platformCodes: readonly string[];
      readonly listingSwitchIds: readonly number[];
    },
    confirmedPageCount: number | null,
  ) => Answer<{
    readonly excludedListingSwitches: readonly {
      readonly listingSwitchId: number;
      readonly platformCode: string;
      readonly exclusionReason: WithdrawalExclusionReason;
      readonly errorNumber: string;
    }[];
  }>;
  readonly editProductContent: (
    productId: number,
    edit: ProductContentEdit,
    isCodeClearingConfirmed: boolean,
    screenOperation: ScreenOperationReference,
  ) => Answer<{ readonly removedPlatformPrices: readonly RemovedPlatformPrice[] }>;
  readonly changeStock: (
    variationId: number,
    change: { readonly stockBefore: number; readonly stockAfter: number },
    deviceId: string | null,
    isPageEndingConfirmed: boolean,
  ) => Answer<null>;
  readonly restoreStockFromZero: (
    variationId: number,
    restoration: StockRestoration,
    deviceId: string | null,
    screenOperation: ScreenOperationReference,
  ) => Answer<StockRestored>;
  readonly changeApparentStock: (
    variationId: number,
    apparentStockQuantity: number | null,
    isPageEndingConfirmed: boolean,
  ) => Answer<null>;
  readonly saveDetailedAllocation: (
    variationId: number,
    /** The first marketplace gets its quantity first. */
    priorityOrder: readonly {
      readonly listingSwitchId: number;
      readonly enteredQuantity: number;
    }[],
    isPageEndingConfirmed: boolean,
  ) => Answer<null>;
  readonly disableDetailedAllocation: (
    variationId: number,
    isPageEndingConfirmed: boolean,
  ) => Answer<null>;
  readonly appendListingSwitchToPriorityOrder: (
    listingSwitchId: number,
    isPageEndingConfirmed: boolean,
  ) => Answer<null>;
  readonly readAddedVariationSwitchInitialValues: (productId: number) => Answer<
    readonly {
      readonly listingSettingId: number;
      readonly platformCode: string;
      readonly isOn: boolean;
    }[]
  >;
  readonly addVariation: (productId: number, variation: VariationToAdd) => Answer<null>;
  readonly deleteVariation: (
    variationId: number,
    confirmedPageCount: number | null,
  ) => Answer<{ readonly deletionMethod: DeletionMethod }>;
  readonly trashProduct: (
    productId: number,
    isPageEndingConfirmed: boolean,
    mergedIntoProductId?: number,
  ) => Answer<null>;
  readonly restoreProduct: (productId: number) => Answer<null>;
  readonly deleteProduct: (
    productId: number,
    confirmedWaitingCommentCount: number | null,
  ) => Answer<{ readonly deletionMethod: DeletionMethod }>;
  readonly organizeProduct: (
    productId: number,
    organizing: {
      readonly memo?: string;
      readonly isPinned?: boolean;
      readonly tagNames?: readonly string[];
      /** The ids of the variations. */
      readonly variationOrder?: readonly number[];
    },
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly issueMobilePhotoUploadQr: (productId: number) => Answer<RecordOf<typeof mobileQr>>;
  readonly issueMobileProductCreationQr: () => Answer<RecordOf<typeof mobileQr>>;
  readonly addProductImage: (
    productId: number,
    photo: Blob,
  ) => Answer<ProductDetail['images'][number]>;
  readonly reorderProductImages: (
    productId: number,
    productImageIds: readonly number[],
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly deleteProductImage: (productImageId: number) => Answer<null>;
  readonly readProductImageFile: (productImageId: number) => Answer<ProductImageFile>;
  readonly selectImagesForVariation: (
    variationId: number,
    productImageIds: readonly number[],
  ) => Answer<null>;
  readonly editListingSetting: (
    listingSettingId: number,
    edit: ListingSettingEdit,
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
};

/** Where the variation is not listed although the seller chose it. */
export const stockRestored = record({
  excludedListingSwitches: listOf(
    record({
      listingSwitchId: z.int(),
      exclusionReason: z.enum(ListingExclusionReason),
      unmetExistenceConditions: listOf(z.enum(UnmetExistenceCondition)),
    }),
  ),
});
export type StockRestored = RecordOf<typeof stockRestored>;

export const mobileQr = record({
  /** Logs in whoever opens it: never log it. */
  mobileLoginUrl: z.string(),
  expiresInSeconds: z.int(),
});

export const productImageFile = record({
  fileName: z.string(),
  contentType: z.string(),
  contentBase64: z.string(),
});
export type ProductImageFile = RecordOf<typeof productImageFile>;

export type ProductCopyServerPort = {
  readonly copyProduct: (
    sourceProductId: number,
    creatingRequestId: string,
  ) => Answer<{ readonly copiedProductId: number }>;
};

/** For the product screen and for the lists from which it was opened. */
export type ProductListReadingPort = {
  readonly readProductList: (
    query: ProductListQuery,
    paging: { readonly offset: number; readonly limit: number },
    screenOperation: ScreenOperationReference,
  ) => Answer<{ readonly totalCount: number }>;
};

export type MatchingProductIdsPort = {
  readonly readMatchingProductIds: (query: ProductListQuery) => Answer<readonly number[]>;
};

export type SellerSettingsServerPort = {
  readonly readSellerSettings: (
    screenOperation: ScreenOperationReference,
  ) => Answer<SellerSettings>;
};

export type ContentTemplateServerPort = {
  readonly readContentTemplates: () => Answer<readonly ContentTemplate[]>;
};

export type AiGenerationServerPort = {
  readonly generateProductContent: (
    productId: number,
    /** The instruction is empty when the seller gave none. */
    generation: { readonly contentTemplateId: number | null; readonly instruction: string },
    screenOperation: ScreenOperationReference,
  ) => Answer<{
    readonly generationOutcome: AiGenerationOutcome;
    readonly failureErrorNumber: string | null;
  }>;
};

export type AiTitleShorteningServerPort = {
  readonly shortenListingSettingTitleWithAi: TitleShortening;
  readonly shortenVariationTitleWithAi: TitleShortening;
};

type TitleShortening = (
  /** The listing setting's or the variation's. */
  id: number,
  sourceTitle: string,
  titleOverrideAtPress: string | null,
) => Answer<{
  readonly shorteningOutcome: AiTitleShorteningOutcome;
  readonly failureErrorNumber: string | null;
}>;

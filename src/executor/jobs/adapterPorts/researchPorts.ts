import type { CategoryInferenceKind } from '../shared/categoryInferenceKinds.ts';
import type { ImageToSend } from '../shared/listingTaskRecords.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

export type CategoryCandidates = {
  readonly inferredCategoryIds: readonly string[];
  /** One for each suggestion; null for one without a brand. */
  readonly candidateBrandIds: readonly (string | null)[];
};

export type ImageCategoryInferencePort = {
  readonly inferenceKind: CategoryInferenceKind.IMAGE;
  readonly maxImagesToTry: number;
  readonly inferCategoriesFromImage: (
    photo: ImageToSend,
  ) => Promise<PlatformCallOutcome<CategoryCandidates>>;
};

export type TitleCategoryInferencePort = {
  readonly inferenceKind: CategoryInferenceKind.TITLE;
  readonly inferCategoriesFromTitle: (
    title: string,
  ) => Promise<PlatformCallOutcome<CategoryCandidates>>;
};

export type ResearchedSoldListing = {
  readonly externalItemId: string;
  readonly title: string;
  readonly price: number;
  readonly soldAt: Date | null;
  readonly thumbnailUrl: string | null;
  readonly pageUrl: string;
};

export type MarketResearchPort = {
  /** In pixels. */
  readonly maxPhotoLongEdge: number;
  readonly researchSoldListings: (
    photo: { readonly photoBase64: string; readonly contentType: string },
    productCondition: string | null,
  ) => Promise<PlatformCallOutcome<readonly ResearchedSoldListing[]>>;
};

export type PlatformBrand = {
  readonly externalBrandId: string;
  readonly brandName: string;
  readonly brandNameKana: string | null;
  readonly brandNameEnglish: string | null;
};

export type BrandListReadingPort = {
  readonly readPlatformBrands: () => Promise<PlatformCallOutcome<readonly PlatformBrand[]>>;
};

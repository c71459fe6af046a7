import type { ReactNode } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { PhotoPreview } from '../photos/usePhotoPreviews.ts';
import type { CreatedProductSummary } from './createdProductReadings.ts';
import type { PostingProgress } from './photoBatch.ts';
import type { PhotoBatchProblem } from './photoLineup.ts';
import type { LinedUpProducts } from './photoUploadScene.ts';

/** What the photo upload screen shows. Photos are named by their identity. */
export type PhotoUploadFacts = {
  readonly products: LinedUpProducts;
  readonly previewByIdentity: ReadonlyMap<string, PhotoPreview>;
  readonly skuTextByFirstPhoto: Readonly<Record<string, string>>;
  readonly problems: readonly PhotoBatchProblem[];
  readonly lineupNotices: readonly CustomerNotice[];
  readonly failureNoticeByFirstPhoto: Readonly<Record<string, CustomerNotice>>;
  readonly postButton: { readonly isEnabled: boolean; readonly label: string };
  /** Products are being created: the lineup is locked. */
  readonly isPosting: boolean;
  readonly postingProgress: PostingProgress | null;
  readonly createdProducts: readonly CreatedProductSummary[];
  readonly createdProductReadingNotices: readonly CustomerNotice[];
  readonly firstPhotosOfProductsCreatedWhilePosting: ReadonlySet<string>;
  /** Ends the head of a product's card. */
  readonly productCardTrailingOf?: (firstPhoto: string, productPosition: number) => ReactNode;
};

export type PhotoUploadActions = {
  readonly selectPhotos: (files: readonly File[]) => void;
  readonly toggleProductDivider: (photoIdentity: string) => void;
  readonly removePhoto: (photoIdentity: string) => void;
  readonly movePhoto: (photoIdentity: string, targetPhotoIdentity: string) => void;
  readonly changeSkuText: (firstPhoto: string, skuText: string) => void;
  readonly postProducts: () => void;
  readonly startPreparation: () => void;
  readonly openCreatedProduct: (productId: number) => void;
  readonly openProductList: () => void;
};

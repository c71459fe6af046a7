import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { ProductCondition } from '#screens/catalogue/product/listingStateEnums.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '#screens/session/executorRequests/sendExecutorRequest.ts';
import {
  type MarketResearchPlatformsReading,
  type MarketResearchReading,
  marketResearchPlatformsReadingOf,
  marketResearchReadingOf,
} from './marketResearchReadings.ts';

export const RESEARCH_PHOTO_CONTENT_TYPE = 'image/jpeg';

export type ResearchPhotoShrinking = {
  /** Gives the JPEG in base64, or null for a photo that this PC can't open. */
  readonly shrinkPhotoToJpeg: (photo: Blob, maxLongEdge: number) => Promise<string | null>;
};

type PhotoSize = { readonly width: number; readonly height: number };

/** Finds what similar items sold for, by a photo. */
export class ExecutorMarketResearchPort {
  readonly #requestSending: ExecutorRequestSending;
  readonly #photoShrinking: ResearchPhotoShrinking;

  constructor(parts: {
    readonly requestSending: ExecutorRequestSending;
    readonly photoShrinking: ResearchPhotoShrinking;
  }) {
    this.#requestSending = parts.requestSending;
    this.#photoShrinking = parts.photoShrinking;
  }

  readonly readMarketResearchPlatforms = async (): Promise<MarketResearchPlatformsReading> =>
    marketResearchPlatformsReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_MARKET_RESEARCH_PLATFORMS,
      }),
    );

  readonly researchMarket = async ({
    platformCode,
    maxPhotoLongEdge,
    photo,
    productCondition,
  }: {
    readonly platformCode: string;
    readonly maxPhotoLongEdge: number;
    readonly photo: Blob;
    readonly productCondition: ProductCondition | null;
  }): Promise<MarketResearchReading> => {
    const photoBase64 = await this.#photoShrinking.shrinkPhotoToJpeg(photo, maxPhotoLongEdge);
    if (photoBase64 === null) {
      return {
        isRead: false,
        failureNotice: noticeOfError(ListingScreenErrorNumber.MARKET_RESEARCH_PHOTO_NOT_SHRUNK),
      };
    }
    return marketResearchReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.RESEARCH_MARKET,
        platformCode,
        photo: { photoBase64, contentType: RESEARCH_PHOTO_CONTENT_TYPE },
        productCondition,
      }),
    );
  };
}

/** Never enlarges. */
export function shrunkPhotoSizeOf({ width, height }: PhotoSize, maxLongEdge: number): PhotoSize {
  const scale = Math.min(1, maxLongEdge / Math.max(width, height));
  const shrunk = (edge: number) => Math.max(1, Math.round(edge * scale));
  return { width: shrunk(width), height: shrunk(height) };
}

import * as z from 'zod/mini';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  AiGenerationOutcome,
  AiTitleShorteningOutcome,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** Has AI write a product's name and description. */
export class SelvioAiGenerationServer extends ScreenServerPort {
  readonly generateProductContent = (
    productId: number,
    /** The instruction is empty when the seller gave none. */ {
      contentTemplateId,
      instruction,
    }: { readonly contentTemplateId: number | null; readonly instruction: string },
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'generate_product_content',
      screenOperation,
      post: `api/products/${productId}/generate-content/`,
      body: { content_template_id: contentTemplateId, instruction },
      readDoneBody: bodyAs(
        record({
          generationOutcome: z.enum(AiGenerationOutcome),
          failureErrorNumber: z.nullable(z.string()),
        }),
      ),
    });
}

/** Has AI shorten a title that is longer than a marketplace takes. */
export class SelvioAiTitleShorteningServer extends ScreenServerPort {
  readonly shortenListingSettingTitleWithAi = (
    listingSettingId: number,
    sourceTitle: string,
    titleOverrideAtPress: string | null,
  ) =>
    this.#shorten(
      'shorten_listing_setting_title_with_ai',
      `api/listing-settings/${listingSettingId}/shorten-title-with-ai/`,
      { sourceTitle, titleOverrideAtPress },
    );

  readonly shortenVariationTitleWithAi = (
    variationId: number,
    sourceTitle: string,
    titleOverrideAtPress: string | null,
  ) =>
    this.#shorten(
      'shorten_variation_title_with_ai',
      `api/variations/${variationId}/shorten-title-with-ai/`,
      { sourceTitle, titleOverrideAtPress },
    );

  #shorten(
    operationId: string,
    post: string,
    {
      sourceTitle,
      titleOverrideAtPress,
    }: { readonly sourceTitle: string; readonly titleOverrideAtPress: string | null },
  ) {
    return this.ask({
      operationId,
      post,
      body: { source_title: sourceTitle, title_override_at_press: titleOverrideAtPress },
      readDoneBody: bodyAs(
        record({
          shorteningOutcome: z.enum(AiTitleShorteningOutcome),
          failureErrorNumber: z.nullable(z.string()),
        }),
      ),
    });
  }
}

export type AiGenerationServerPort = PortOf<SelvioAiGenerationServer>;

export type AiTitleShorteningServerPort = PortOf<SelvioAiTitleShorteningServer>;

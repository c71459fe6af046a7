import * as z from 'zod/mini';
import {
  AiGenerationOutcome,
  AiTitleShorteningOutcome,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';
import type { AiGenerationServerPort, AiTitleShorteningServerPort } from './productServerPorts.ts';

/** Has AI write a product's name and description. */
export class SelvioAiGenerationServer extends ScreenServerPort implements AiGenerationServerPort {
  readonly generateProductContent: AiGenerationServerPort['generateProductContent'] = (
    productId,
    { contentTemplateId, instruction },
    screenOperation,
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
export class SelvioAiTitleShorteningServer
  extends ScreenServerPort
  implements AiTitleShorteningServerPort
{
  readonly shortenListingSettingTitleWithAi: Shortening = (listingSettingId, ...titles) =>
    this.#shorten(
      'shorten_listing_setting_title_with_ai',
      `api/listing-settings/${listingSettingId}/shorten-title-with-ai/`,
      titles,
    );

  readonly shortenVariationTitleWithAi: Shortening = (variationId, ...titles) =>
    this.#shorten(
      'shorten_variation_title_with_ai',
      `api/variations/${variationId}/shorten-title-with-ai/`,
      titles,
    );

  #shorten(
    operationId: string,
    post: string,
    [sourceTitle, titleOverrideAtPress]: readonly [string, string | null],
  ): ReturnType<Shortening> {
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

type Shortening = AiTitleShorteningServerPort['shortenVariationTitleWithAi'];

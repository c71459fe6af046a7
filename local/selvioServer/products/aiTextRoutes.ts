import { z } from 'zod';
import { findSetting } from '../listings/listingLookup.ts';
import { titleEndingOf } from '../listings/pageContent.ts';
import { shortenTitle } from '../listings/shortenTitle.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import { writeTexts } from './aiTexts.ts';
import { productToChange, variationToChange } from './productLookup.ts';

const MAX_INSTRUCTION_LENGTH = 300;

const shortening = {
  body: { source_title: z.string(), title_override_at_press: z.string().nullable() },
  answer: {
    shortening_outcome: z.enum(['SAVED', 'NOT_SAVED']),
    failure_error_number: z.string().nullable(),
  },
};
const SAVED = { shortening_outcome: 'SAVED', failure_error_number: null } as const;

export const aiTextRoutes: readonly Route[] = [
  route(
    'POST api/products/{product_id}/generate-content/',
    {
      body: {
        content_template_id: z.int().nullable(),
        instruction: z.string().refine((text) => [...text].length <= MAX_INSTRUCTION_LENGTH),
      },
      answer: {
        generation_outcome: z.enum(['GENERATED', 'FAILED', 'SUPERSEDED']),
        failure_error_number: z.string().nullable(),
      },
    },
    ({ body, now, seller, slots }) => {
      const product = productToChange(seller, slots.product_id);
      writeTexts(seller, product, body.content_template_id);
      product.updatedAt = now.toISOString();
      return { generation_outcome: 'GENERATED' as const, failure_error_number: null };
    },
  ),

  route(
    'POST api/variations/{variation_id}/shorten-title-with-ai/',
    shortening,
    ({ body, now, seller, slots }) => {
      const { product, variation } = variationToChange(seller, slots.variation_id);
      const maxLengths = settingsInUseOf(seller, product).map(
        ({ platformCode }) => PLATFORMS[platformCode].maxTitleLength,
      );
      // Sold nowhere, nothing is too long.
      if (maxLengths.length === 0) {
        return { shortening_outcome: 'NOT_SAVED' as const, failure_error_number: 'E-PRODUCT-451' };
      }
      variation.titleOverride = shortenTitle(
        body.source_title,
        Math.min(...maxLengths),
        titleEndingOf(variation),
      );
      product.updatedAt = now.toISOString();
      return SAVED;
    },
  ),

  route(
    'POST api/listing-settings/{listing_setting_id}/shorten-title-with-ai/',
    shortening,
    ({ body, now, seller, slots }) => {
      const found = findSetting(seller, slots.listing_setting_id);
      if (!found) throw refused('LISTING_SETTING_ABSENT', 'E-SETTING-102');
      const { product, setting } = found;
      if (product.isTrashed) throw refused('PRODUCT_NOT_ACTIVE', 'E-PRODUCT-502');
      const { maxTitleLength } = PLATFORMS[setting.platformCode];
      setting.titleOverride = shortenTitle(body.source_title, maxTitleLength);
      product.updatedAt = now.toISOString();
      return SAVED;
    },
  ),
];

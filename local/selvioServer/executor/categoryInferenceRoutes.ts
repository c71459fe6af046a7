import { z } from 'zod';
import {
  type CategoryInferenceDecision,
  categoryInferenceDecisionOf,
  categoryInferenceInputOf,
} from '../listings/categoryInference.ts';
import { findSetting } from '../listings/listingLookup.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused, skipped } from '../routeAnswer.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';

const AWAITING_INFERENCE: readonly CategoryInferenceDecision[] = [
  'NOT_INFERRED_YET',
  'INPUT_CHANGED',
];

export const categoryInferenceRoutes: readonly Route[] = [
  route(
    'GET api/platform-accounts/{platform_account_id}/category-inference-targets/',
    {
      query: { limit: z.coerce.number().int().min(0) },
      answer: {
        category_inference_kind: z.enum(['IMAGE', 'TITLE', 'NONE']),
        category_inference_targets: z.array(
          z.strictObject({
            listing_setting_id: z.int(),
            product_id: z.int(),
            category_inference_input_hash: z.string(),
            image_paths: z.array(z.string()),
            title: z.string().nullable(),
          }),
        ),
      },
    },
    ({ query, seller, slots }) => {
      const account = platformAccountsOf(seller).accounts.find(
        ({ platformAccountId }) => platformAccountId === slots.platform_account_id,
      );
      if (!account) throw notAccepted(404, 'E-INFERENCE-101');
      const settings = sellerSettingsOf(seller);
      const targets = seller.products.flatMap((product) =>
        product.listingSettings
          .filter(
            (setting) =>
              !product.isTrashed &&
              setting.platformAccountId === account.platformAccountId &&
              AWAITING_INFERENCE.includes(categoryInferenceDecisionOf(product, setting, settings)),
          )
          .flatMap((setting) => {
            const input = categoryInferenceInputOf(product, setting, settings);
            if (!input) return [];
            return [
              {
                listing_setting_id: setting.listingSettingId,
                product_id: product.productId,
                category_inference_input_hash: input.hash,
                image_paths: [...input.imagePaths],
                title: input.title,
              },
            ];
          }),
      );
      return {
        category_inference_kind: PLATFORMS[account.platformCode].categoryInferenceKind,
        category_inference_targets: targets.slice(0, query.limit),
      };
    },
  ),

  route(
    'POST api/listing-settings/{listing_setting_id}/register-category-inference/',
    {
      body: {
        category_inference_input_hash: z.string(),
        inferred_category_ids: z.array(z.string()),
        inferred_brand_id: z.string().nullable(),
      },
    },
    ({ body, seller, slots }) => {
      const found = findSetting(seller, slots.listing_setting_id);
      if (!found) throw refused('LISTING_SETTING_ABSENT', 'E-SETTING-102');
      const { product, setting } = found;
      const input = categoryInferenceInputOf(product, setting, sellerSettingsOf(seller));
      if (input?.hash !== body.category_inference_input_hash) throw skipped();
      setting.categoryInference = {
        inputHash: body.category_inference_input_hash,
        categoryIds: body.inferred_category_ids,
        brandId: body.inferred_brand_id,
      };
      return {};
    },
  ),
];

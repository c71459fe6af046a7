import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { sellerSettingsOf } from './sellerSettings.ts';

export const selectedPlatformRoutes: readonly Route[] = [
  route(
    'GET api/selected-platforms/',
    {
      answer: {
        selected_platforms: z.array(
          z.strictObject({
            platform_code: platformCode,
            platform_name: z.string(),
            display_order: z.int(),
            platform_state: z.enum(['NOT_LAUNCHED', 'LAUNCHED', 'SELLING_HALTED', 'HALTED']),
            is_launched: z.boolean(),
            has_variants: z.boolean(),
            has_quantity: z.boolean(),
          }),
        ),
      },
    },
    ({ seller }) => ({
      selected_platforms: sellerSettingsOf(seller).selectedPlatforms.map((code, index) => ({
        platform_code: code,
        platform_name: PLATFORMS[code].name,
        display_order: index + 1,
        platform_state: 'LAUNCHED' as const,
        is_launched: true,
        has_variants: PLATFORMS[code].hasVariants,
        has_quantity: PLATFORMS[code].hasQuantity,
      })),
    }),
  ),
];

import { createHash } from 'node:crypto';
import { z } from 'zod';
import { type Route, route } from '#local/selvioServer/route.ts';
import { notAccepted } from '#local/selvioServer/routeAnswer.ts';
import { rakumaCategoryMaster } from './categories.ts';
import { mercariAttributeNames, yahooFurimaSpecMaster } from './categoryAttributes.ts';
import { declarationRoutes } from './declarationRoutes.ts';
import { fieldReflectionRoutes } from './fieldReflectionRoutes.ts';
import { listingFieldRoutes } from './listingFieldRoutes.ts';
import { COLLECTED_PARCEL_SIZES } from './shippingMethods.ts';
import { rakumaSizeMaster } from './sizes.ts';

/** What a marketplace needs before anything can be listed there; a state may hold others in their place. */
const USUAL_MASTERS: Readonly<Record<string, unknown>> = {
  mercari_shipping_classes: {
    classes: COLLECTED_PARCEL_SIZES.map(({ id, shippingFee }) => ({ id, shippingFee })),
  },
  rakuma_categories: rakumaCategoryMaster(),
  rakuma_sizes: rakumaSizeMaster(),
  yahoo_furima_spec_catalog: yahooFurimaSpecMaster(),
};

export const masterRoutes: readonly Route[] = [
  ...declarationRoutes,
  ...fieldReflectionRoutes,
  ...listingFieldRoutes,
  {
    key: 'GET api-auth/masters/{name}/',
    answer: ({ headers, seller, slots, state }) => {
      if (!seller) throw notAccepted(401, 'E-AUTH-003');
      const name = slots.name ?? '';
      const master = state.masters[name] ?? USUAL_MASTERS[name];
      if (master === undefined) throw notAccepted(404, 'E-MASTER-001');
      const etag = `"${createHash('sha256').update(JSON.stringify(master)).digest('hex')}"`;
      return headers['if-none-match'] === etag
        ? { httpStatus: 304, body: null, headers: { etag } }
        : { httpStatus: 200, body: master, headers: { etag } };
    },
  },
  route(
    'GET api/category-attribute-masters/mercari_attributes/attribute-names/',
    {
      answer: {
        attribute_names: z.array(
          z.strictObject({
            attribute_name: z.string(),
            genre_name: z.string(),
            is_multiple_choice: z.boolean(),
            attributes: z.array(
              z.strictObject({ attribute_id: z.string(), is_multiple_choice: z.boolean() }),
            ),
            choices: z.array(
              z.strictObject({
                choice_name: z.string(),
                choice_ids_by_attribute_id: z.record(z.string(), z.string()),
              }),
            ),
          }),
        ),
      },
    },
    () => ({ attribute_names: mercariAttributeNames() }),
  ),
];

import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { productOf } from './productLookup.ts';

export const productImageRoutes: readonly Route[] = [
  route(
    'GET api/products/{product_id}/image-urls/',
    {
      answer: {
        images: z.array(
          z.strictObject({ product_image_id: z.int(), path: z.string(), signed_url: z.url() }),
        ),
      },
    },
    ({ seller, serverAddress, slots }) => ({
      images: productOf(seller, slots.product_id).photos.map(({ path, productImageId }) => ({
        product_image_id: productImageId,
        path,
        signed_url: `${serverAddress}/${path}`,
      })),
    }),
  ),
];

import { z } from 'zod';
import { receivedFile } from '../receivedContent.ts';
import { type Route, route } from '../route.ts';
import { newId } from '../sellerState.ts';
import { startOnce } from '../startOnce.ts';
import { NO_TEXTS, withTemplate, writeTexts } from './aiTexts.ts';
import { MAX_PHOTOS, productCondition, productRecord } from './product.ts';
import { requireFreeSkuCode } from './skuCodes.ts';

export const productCreationRoutes: readonly Route[] = [
  route(
    'POST api/products/',
    {
      body: {
        images: z.array(receivedFile).min(1).max(MAX_PHOTOS),
        name: z.string(),
        description: z.string(),
        base_price: z.coerce.number().int().min(0),
        condition: productCondition,
        should_generate_with_ai: z.stringbool({ truthy: ['true'], falsy: ['false'] }),
        creating_request_id: z.string().min(1),
        sku_code: z.string().optional(),
        content_template_id: z.coerce.number().int().optional(),
      },
      answer: { product_id: z.int() },
    },
    ({ body, now, photoFiles, seller, state }) => {
      const { startedId } = startOnce(seller, body.creating_request_id, () => {
        requireFreeSkuCode(seller, body.sku_code ?? null, null);
        const product = productRecord.parse({
          productId: newId(state),
          ...withTemplate(
            seller,
            { name: body.name, description: body.description },
            body.content_template_id ?? null,
          ),
          emptyName: withTemplate(seller, NO_TEXTS, body.content_template_id ?? null).name,
          condition: body.condition,
          basePrice: body.base_price,
          createdAt: now.toISOString(),
          updatedAt: now.toISOString(),
          photos: body.images.map(({ bytes }) => ({
            productImageId: newId(state),
            path: photoFiles.add(bytes),
          })),
          variations: [{ variationId: newId(state), skuCode: body.sku_code }],
        });
        if (body.should_generate_with_ai) {
          writeTexts(seller, product, body.content_template_id ?? null);
        }
        seller.products.push(product);
        return product.productId;
      });
      return { product_id: startedId };
    },
  ),
];

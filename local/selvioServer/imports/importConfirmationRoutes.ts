import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { changeStock } from '../stock/changeStock.ts';
import {
  emptyVariationsOf,
  finishImport,
  linkMismatchesOf,
  openMismatchesOf,
} from './finishImport.ts';
import { importRequestsOf } from './importRequests.ts';
import { restockOnce } from './restockOnce.ts';

/** An import waits where the marketplace counts other pieces than the seller. */
export const importConfirmationRoutes: readonly Route[] = [
  route(
    'GET api/import-requests/awaiting-confirmation/',
    {
      answer: {
        awaiting_import_confirmations: z.array(
          z.strictObject({
            import_request_id: z.int(),
            target_name: z.string(),
            platform_code: platformCode,
            confirmation_kind: z.enum(['LINK_QUANTITY_MISMATCH', 'ZERO_QUANTITY_VARIATIONS']),
            zero_quantity_variations: z
              .array(
                z.strictObject({
                  external_variation_id: z.string(),
                  variation_name: z.string().nullable(),
                }),
              )
              .optional(),
            link_quantity_mismatches: z
              .array(
                z.strictObject({
                  variation_id: z.int(),
                  variation_name: z.string().nullable(),
                  selvio_stock: z.int(),
                  platform_quantity: z.int(),
                }),
              )
              .optional(),
          }),
        ),
      },
    },
    ({ seller }) => ({
      awaiting_import_confirmations: importRequestsOf(seller).requests.flatMap((request) => {
        const { importRequestId, listing, platformAccountId, state } = request;
        if (state !== 'AWAITING_ANSWER' || !listing) return [];
        const question = {
          import_request_id: importRequestId,
          target_name: listing.title,
          platform_code: platformAccountOf(seller, platformAccountId).platformCode,
        };
        if (request.linkTargetProductId === null) {
          return {
            ...question,
            confirmation_kind: 'ZERO_QUANTITY_VARIATIONS' as const,
            zero_quantity_variations: emptyVariationsOf({ listing, request }).map((one) => ({
              external_variation_id: one.externalVariationId,
              variation_name: one.name,
            })),
          };
        }
        return {
          ...question,
          confirmation_kind: 'LINK_QUANTITY_MISMATCH' as const,
          link_quantity_mismatches: openMismatchesOf(seller, { listing, request }).map((one) => ({
            variation_id: one.variationId,
            variation_name: one.variationName,
            selvio_stock: one.selvioStock,
            platform_quantity: one.platformQuantity,
          })),
        };
      }),
    }),
  ),

  route(
    'POST api/import-requests/{import_request_id}/answer-confirmation/',
    {
      body: {
        link_quantity_answer: z.enum(['KEEP_SELVIO_STOCK', 'COPY_PLATFORM_QUANTITY']).optional(),
        zero_quantity_answers: z
          .array(
            z.strictObject({
              external_variation_id: z.string(),
              restock_quantity: z.int().min(0),
            }),
          )
          .optional(),
        device_id: z.string().nullable(),
      },
      answer: { product_id: z.int().nullable() },
    },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const request = importRequestsOf(seller).requests.find(
        ({ importRequestId }) => importRequestId === slots.import_request_id,
      );
      if (request?.state !== 'AWAITING_ANSWER' || !request.listing) {
        throw refused('IMPORT_REQUEST_NOT_AWAITING_CONFIRMATION', 'E-IMPORT-503');
      }
      const { linkTargetProductId, listing } = request;
      if (linkTargetProductId === null) {
        const answers = new Map(
          body.zero_quantity_answers?.map((one) => [
            one.external_variation_id,
            one.restock_quantity,
          ]),
        );
        const empty = emptyVariationsOf({ listing, request });
        if (empty.some((one) => !answers.has(one.externalVariationId))) {
          throw refused('CONFIRMATION_NOT_ANSWERED', 'E-IMPORT-405');
        }
        for (const one of empty) one.restockQuantity = answers.get(one.externalVariationId);
      } else {
        if (!body.link_quantity_answer) throw refused('CONFIRMATION_NOT_ANSWERED', 'E-IMPORT-405');
        const product = seller.products.find((one) => one.productId === linkTargetProductId);
        if (product && body.link_quantity_answer === 'COPY_PLATFORM_QUANTITY') {
          // Done later, the restocking would change the quantities that the seller has just chosen.
          restockOnce(seller, product, request);
          for (const one of linkMismatchesOf(seller, { listing, request })) {
            changeStock(product, one.variationId, one.platformQuantity);
          }
        }
      }
      request.isAnswered = true;
      request.state = 'READ';
      return { product_id: finishImport(surroundings, request) };
    },
  ),
];

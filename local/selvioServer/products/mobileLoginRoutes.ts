import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { openRoute, type Route, route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';
import { newTokenPair, tokenPair } from '../seller/sessionRoutes.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { productToChange } from './productLookup.ts';

const EXPIRES_IN_SECONDS = 300;

const answer = { mobile_login_url: z.url(), expires_in_seconds: z.int() };

const mobileLoginsOf = sellerPart(
  'mobileLogins',
  z.object({
    /** By the mark in the code. */
    logins: z
      .record(z.string(), z.object({ expiresAt: z.number(), productId: z.int().nullable() }))
      .default({}),
  }),
);

/** For the code that a phone reads, and for the phone that has read it. */
export const mobileLoginRoutes: readonly Route[] = [
  route('POST api/mobile-product-creation-qr/', { answer }, (request) =>
    newMobileLogin(request, null),
  ),

  route('POST api/products/{product_id}/mobile-photo-upload-qr/', { answer }, (request) => {
    const { productId } = productToChange(request.seller, request.slots.product_id);
    return newMobileLogin(request, productId);
  }),

  openRoute(
    'POST api/mobile-login/',
    { body: { mark: z.string() }, answer: { ...tokenPair, product_id: z.int().nullable() } },
    ({ body: { mark }, now, state, switches }) => {
      const seller = state.sellers.find((one) => mark in mobileLoginsOf(one).logins);
      const { logins } = seller ? mobileLoginsOf(seller) : { logins: {} };
      const login = logins[mark];
      if (!seller || !login || login.expiresAt < now.getTime())
        throw notAccepted(401, 'E-AUTH-001');
      // Whoever photographs the code later is not let in by it.
      delete logins[mark];
      return {
        ...newTokenPair(seller.userId, switches.accessTokenLifeSeconds),
        product_id: login.productId,
      };
    },
  ),
];

function newMobileLogin(
  request: { readonly now: Date; readonly seller: SellerState; readonly serverAddress: string },
  productId: number | null,
): z.infer<z.ZodObject<typeof answer>> {
  const mark = randomUUID();
  const expiresAt = request.now.getTime() + EXPIRES_IN_SECONDS * 1000;
  mobileLoginsOf(request.seller).logins[mark] = { expiresAt, productId };
  return {
    mobile_login_url: `${request.serverAddress}/web/mobile-login#${mark}`,
    expires_in_seconds: EXPIRES_IN_SECONDS,
  };
}

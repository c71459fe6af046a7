import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { productToChange } from './productLookup.ts';

const EXPIRES_IN_SECONDS = 300;

const answer = { mobile_login_url: z.url(), expires_in_seconds: z.int() };

/** For the code that a phone reads. The web screens that it would open are no part of this server. */
export const mobileLoginRoutes: readonly Route[] = [
  route('POST api/mobile-product-creation-qr/', { answer }, ({ serverAddress }) =>
    newMobileLogin(serverAddress),
  ),

  route(
    'POST api/products/{product_id}/mobile-photo-upload-qr/',
    { answer },
    ({ seller, serverAddress, slots }) => {
      productToChange(seller, slots.product_id);
      return newMobileLogin(serverAddress);
    },
  ),
];

function newMobileLogin(serverAddress: string): z.infer<z.ZodObject<typeof answer>> {
  return {
    mobile_login_url: `${serverAddress}/web/mobile-login#${randomUUID()}`,
    expires_in_seconds: EXPIRES_IN_SECONDS,
  };
}

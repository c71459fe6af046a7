import { z } from 'zod';
import { receivedFile } from '../receivedContent.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused } from '../routeAnswer.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { contentTypeOf } from './photoRoutes.ts';
import { MAX_PHOTOS, type Product } from './product.ts';
import { productOf, productToChange, variationToChange } from './productLookup.ts';

const imageFields = { product_image_id: z.int(), path: z.string(), signed_url: z.url() };

/** Photos of a product, and which of them a variation shows. */
export const productImageRoutes: readonly Route[] = [
  route(
    'GET api/products/{product_id}/image-urls/',
    { answer: { images: z.array(z.strictObject(imageFields)) } },
    ({ seller, serverAddress, slots }) => ({
      images: productOf(seller, slots.product_id).photos.map((photo) =>
        imageOf(photo, serverAddress),
      ),
    }),
  ),

  route(
    'POST api/products/{product_id}/images/',
    { body: { image: z.tuple([receivedFile]) }, answer: imageFields },
    ({ body, now, photoFiles, seller, serverAddress, slots, state }) => {
      const product = productToChange(seller, slots.product_id);
      if (product.photos.length >= MAX_PHOTOS) {
        throw refused('PRODUCT_IMAGE_LIMIT_REACHED', 'E-PHOTO-003');
      }
      const [{ bytes }] = body.image;
      const photo = { productImageId: newId(state), path: photoFiles.add(bytes) };
      product.photos.push(photo);
      product.updatedAt = now.toISOString();
      return imageOf(photo, serverAddress);
    },
  ),

  route(
    'POST api/products/{product_id}/images/reorder/',
    { body: { product_image_ids: z.array(z.int()) } },
    ({ body, now, seller, slots }) => {
      const product = productToChange(seller, slots.product_id);
      const ids = new Set(body.product_image_ids);
      const inOrder = [...ids].flatMap((id) =>
        product.photos.filter(({ productImageId }) => productImageId === id),
      );
      if (inOrder.length !== product.photos.length || ids.size !== inOrder.length) {
        throw refused('IMAGES_CHANGED', 'E-PHOTO-011');
      }
      product.photos = inOrder;
      product.updatedAt = now.toISOString();
      return {};
    },
  ),

  route('POST api/product-images/{product_image_id}/delete/', {}, ({ now, seller, slots }) => {
    const id = slots.product_image_id;
    const { product } = photoOf(seller, id) ?? {};
    if (!product) throw refused('IMAGE_ABSENT', 'E-PHOTO-021');
    if (product.isTrashed) throw refused('PRODUCT_NOT_ACTIVE', 'E-PRODUCT-502');
    if (product.photos.length === 1) throw refused('LAST_IMAGE', 'E-PHOTO-022');
    product.photos = product.photos.filter(({ productImageId }) => productImageId !== id);
    // A choice of this photo alone would leave a page without photos.
    for (const chooser of [...product.variations, ...product.listingSettings]) {
      if (!chooser.selectedProductImageIds.includes(id)) continue;
      chooser.selectedProductImageIds = chooser.selectedProductImageIds.filter((one) => one !== id);
    }
    product.updatedAt = now.toISOString();
    return {};
  }),

  route(
    'GET api/product-images/{product_image_id}/file/',
    {
      answer: { file_name: z.string(), content_type: z.string(), content_base64: z.base64() },
    },
    ({ photoFiles, seller, slots }) => {
      const found = photoOf(seller, slots.product_image_id);
      const bytes = found && photoFiles.read(found.path);
      if (!bytes) throw notAccepted(404, 'E-PHOTO-021');
      const contentType = contentTypeOf(bytes);
      const ending = contentType === 'image/png' ? 'png' : 'jpg';
      return {
        file_name: `photo-${found.product.productId}-${found.place}.${ending}`,
        content_type: contentType,
        content_base64: Buffer.from(bytes).toString('base64'),
      };
    },
  ),

  route(
    'POST api/variations/{variation_id}/select-images/',
    { body: { product_image_ids: z.array(z.int()) } },
    ({ body, now, seller, slots }) => {
      const { product, variation } = variationToChange(seller, slots.variation_id);
      const ownIds = product.photos.map(({ productImageId }) => productImageId);
      if (!body.product_image_ids.every((id) => ownIds.includes(id))) {
        throw refused('IMAGE_OF_OTHER_PRODUCT', 'E-PHOTO-031');
      }
      variation.selectedProductImageIds = [...new Set(body.product_image_ids)];
      product.updatedAt = now.toISOString();
      return {};
    },
  ),
];

function imageOf({ path, productImageId }: Product['photos'][number], serverAddress: string) {
  return { product_image_id: productImageId, path, signed_url: `${serverAddress}/${path}` };
}

function photoOf({ products }: SellerState, id: number) {
  const isIt = ({ productImageId }: Product['photos'][number]) => productImageId === id;
  const product = products.find(({ isDeleted, photos }) => !isDeleted && photos.some(isIt));
  const photo = product?.photos.find(isIt);
  return product && photo
    ? { path: photo.path, place: product.photos.findIndex(isIt) + 1, product }
    : null;
}

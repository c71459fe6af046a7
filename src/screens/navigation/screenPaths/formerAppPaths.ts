import {
  PRODUCT_SCREEN_PATH,
  productScreenPathOf,
  readProductNumberOnPath,
} from './productScreenPath.ts';
import {
  CONTACT_SCREEN_PATH_IN_FRAME,
  FIRST_SCREEN_PATH_IN_FRAME,
  FORMER_CONTACT_PAGE_PATH,
  IMPORT_SCREEN_PATH_IN_FRAME,
  PHOTO_UPLOAD_SCREEN_FRAME_PATH,
  PLATFORM_MESSAGES_SCREEN_PATH_IN_FRAME,
} from './screenPaths.ts';
import { SETTINGS_SCREEN_PATH_IN_FRAME } from './settingsScreenPaths.ts';

/** Links and notices from before the screens had their frame still lead somewhere. */
export function screenPathOfFormerAppPath(path: string): string {
  const formerPath = path.replace(/\/+$/, '');
  const screenPath = SCREEN_PATH_BY_FORMER_PATH.get(formerPath);
  if (screenPath !== undefined) return screenPath;
  const productRoot = `/${PRODUCT_SCREEN_PATH}/`;
  if (!formerPath.startsWith(productRoot)) return FIRST_SCREEN_PATH_IN_FRAME;
  const product = readProductNumberOnPath(formerPath.slice(productRoot.length));
  return product.isProductNumber
    ? productScreenPathOf(product.productId)
    : FIRST_SCREEN_PATH_IN_FRAME;
}

const SCREEN_PATH_BY_FORMER_PATH: ReadonlyMap<string, string> = new Map([
  ['/settings', SETTINGS_SCREEN_PATH_IN_FRAME],
  ['/listed', IMPORT_SCREEN_PATH_IN_FRAME],
  ['/shipping-tool/top', PHOTO_UPLOAD_SCREEN_FRAME_PATH],
  ['/shipping-tool/upload', PHOTO_UPLOAD_SCREEN_FRAME_PATH],
  ['/marketplace-inbox', PLATFORM_MESSAGES_SCREEN_PATH_IN_FRAME],
  [FORMER_CONTACT_PAGE_PATH, CONTACT_SCREEN_PATH_IN_FRAME],
]);

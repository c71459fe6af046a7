import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  FIRST_SCREEN_PATH_IN_FRAME,
  PHOTO_UPLOAD_SCREEN_FRAME_PATH,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import { WEB_SCREEN_BASE_PATH } from './webScreenBuild.ts';

/** What a phone opens after it has read a QR code. */
export enum MobileLoginQrPurpose {
  PHOTO_UPLOAD = 'photo-upload',
  OPEN_SELVIO = 'open-selvio',
}

type MobileLoginMark = {
  /** Logs in whoever has it: never log it. */
  readonly mark: string;
  readonly qrPurpose: MobileLoginQrPurpose;
};

const MOBILE_LOGIN_PATH = `${WEB_SCREEN_BASE_PATH}/mobile-login`;
const PURPOSE_QUERY_NAME = 'purpose';

/** Also takes the mark out of the address, where it would stay for everybody to see. */
export function takeMobileLoginMark({
  pathname,
  hash,
  search,
  replaceAddress,
}: {
  readonly pathname: string;
  readonly hash: string;
  readonly search: string;
  readonly replaceAddress: (path: string) => void;
}): MobileLoginMark | null {
  const mark = hash.replace(/^#/, '');
  if (pathname !== MOBILE_LOGIN_PATH || mark === '') return null;
  replaceAddress(MOBILE_LOGIN_PATH);
  const purpose = new URLSearchParams(search).get(PURPOSE_QUERY_NAME);
  return {
    mark,
    qrPurpose:
      purpose === MobileLoginQrPurpose.OPEN_SELVIO
        ? MobileLoginQrPurpose.OPEN_SELVIO
        : MobileLoginQrPurpose.PHOTO_UPLOAD,
  };
}

export function mobileLoginUrlOpeningSelvio(mobileLoginUrl: string): string {
  const markStart = mobileLoginUrl.indexOf('#');
  const end = markStart === -1 ? mobileLoginUrl.length : markStart;
  const address = mobileLoginUrl.slice(0, end);
  const separator = address.includes('?') ? '&' : '?';
  const purpose = `${PURPOSE_QUERY_NAME}=${MobileLoginQrPurpose.OPEN_SELVIO}`;
  return `${address}${separator}${purpose}${mobileLoginUrl.slice(end)}`;
}

/** The mark may stand for a product, whose photos the phone then adds. */
export function webScreenPathAfterMobileLogin(
  productId: number | null,
  qrPurpose: MobileLoginQrPurpose,
): string {
  if (productId !== null) return `${WEB_SCREEN_BASE_PATH}${productScreenPathOf(productId)}`;
  const screenPath =
    qrPurpose === MobileLoginQrPurpose.OPEN_SELVIO
      ? FIRST_SCREEN_PATH_IN_FRAME
      : PHOTO_UPLOAD_SCREEN_FRAME_PATH;
  return `${WEB_SCREEN_BASE_PATH}${screenPath}`;
}

export const SCREEN_FRAME_ROOT_PATH = '/screens';

export const PRODUCT_LIST_SCREEN_PATH = 'products';
export const FIRST_SCREEN_PATH_IN_FRAME = inFrame(PRODUCT_LIST_SCREEN_PATH);

export const PHOTO_UPLOAD_SCREEN_PATH = 'photo-upload';
export const PHOTO_UPLOAD_SCREEN_FRAME_PATH = inFrame(PHOTO_UPLOAD_SCREEN_PATH);

export const IMPORT_SCREEN_PATH = 'imports';
export const IMPORT_SCREEN_PATH_IN_FRAME = inFrame(IMPORT_SCREEN_PATH);

export const NOTIFICATION_SCREEN_PATH = 'notifications';
export const NOTIFICATION_SCREEN_PATH_IN_FRAME = inFrame(NOTIFICATION_SCREEN_PATH);

export const SALES_SCREEN_PATH = 'sales';
export const SALES_SCREEN_PATH_IN_FRAME = inFrame(SALES_SCREEN_PATH);

export const PLATFORM_MESSAGES_SCREEN_PATH = 'messages';
export const PLATFORM_MESSAGES_SCREEN_PATH_IN_FRAME = inFrame(PLATFORM_MESSAGES_SCREEN_PATH);

export const BULK_HISTORY_SCREEN_PATH = 'bulk-history';
export const BULK_HISTORY_SCREEN_PATH_IN_FRAME = inFrame(BULK_HISTORY_SCREEN_PATH);

export const BULK_OPERATION_NUMBER_PATH_PARAMETER = 'bulkOperationId';
export const BULK_OPERATION_DETAIL_ROUTE_PATH = `${BULK_HISTORY_SCREEN_PATH}/:${BULK_OPERATION_NUMBER_PATH_PARAMETER}`;

export function bulkOperationDetailScreenPathOf(bulkOperationId: string): string {
  return `${BULK_HISTORY_SCREEN_PATH_IN_FRAME}/${encodeURIComponent(bulkOperationId)}`;
}

export const CONTACT_SCREEN_PATH = 'contact';
export const CONTACT_SCREEN_PATH_IN_FRAME = inFrame(CONTACT_SCREEN_PATH);
export const FORMER_CONTACT_PAGE_PATH = '/contact';

/** Logging in and asking for help must work while the server's contract is not settled. */
export function isScreenShownWithoutServerContract(path: string): boolean {
  return !path.startsWith(`${SCREEN_FRAME_ROOT_PATH}/`) || path === CONTACT_SCREEN_PATH_IN_FRAME;
}

function inFrame<Path extends string>(
  screenPath: Path,
): `${typeof SCREEN_FRAME_ROOT_PATH}/${Path}` {
  return `${SCREEN_FRAME_ROOT_PATH}/${screenPath}`;
}

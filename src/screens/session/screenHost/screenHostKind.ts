export enum ScreenHostKind {
  /** The main window of the desktop application. */
  SELVIO_APP = 'SELVIO_APP',
  /** The same screens, served as web pages. */
  WEB_SCREEN = 'WEB_SCREEN',
}

export type ThisDevice = { readonly deviceId: string; readonly deviceName: string };

export function canOfferPhoneOpeningQr(hostKind: ScreenHostKind): boolean {
  return hostKind === ScreenHostKind.SELVIO_APP;
}

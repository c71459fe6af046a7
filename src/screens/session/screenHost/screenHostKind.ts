export enum ScreenHostKind {
  /** The main window of the desktop application. */
  SELVIO_APP = 'SELVIO_APP',
  /** The same screens, served as web pages. */
  WEB_SCREEN = 'WEB_SCREEN',
}

export type ThisDevice = { readonly deviceId: string; readonly deviceName: string };

type ThisDeviceConnection =
  | { readonly isConnectable: true; readonly thisDevice: ThisDevice | null }
  | { readonly isConnectable: false };

/** A web page works without a device, the application only with its own. */
export function thisDeviceConnectionOf(
  hostKind: ScreenHostKind,
  thisDevice: ThisDevice | null,
): ThisDeviceConnection {
  if (hostKind === ScreenHostKind.WEB_SCREEN) return { isConnectable: true, thisDevice: null };
  return thisDevice ? { isConnectable: true, thisDevice } : { isConnectable: false };
}

export function canOfferPhoneOpeningQr(hostKind: ScreenHostKind): boolean {
  return hostKind === ScreenHostKind.SELVIO_APP;
}

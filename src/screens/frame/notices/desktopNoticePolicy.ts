export enum DesktopNoticeDestinationKind {
  PRODUCT = 'PRODUCT',
  NOTIFICATIONS = 'NOTIFICATIONS',
}

export type DesktopNoticeDestination =
  | { readonly kind: DesktopNoticeDestinationKind.PRODUCT; readonly productId: number }
  | { readonly kind: DesktopNoticeDestinationKind.NOTIFICATIONS };

/** Reads what came over a channel. */
export function desktopNoticeDestinationOf(value: unknown): DesktopNoticeDestination | null {
  const { kind, productId }: Readonly<Record<string, unknown>> = Object(value);
  switch (kind) {
    case DesktopNoticeDestinationKind.NOTIFICATIONS:
      return { kind };
    case DesktopNoticeDestinationKind.PRODUCT:
      return typeof productId === 'number' && Number.isSafeInteger(productId) && productId > 0
        ? { kind, productId }
        : null;
    default:
      return null;
  }
}

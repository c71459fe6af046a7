const numberFormat = new Intl.NumberFormat('ja-JP', {
  maximumFractionDigits: 3,
  signDisplay: 'negative',
});

export function formatNumberJa(value: number): string {
  return numberFormat.format(value);
}

/** The empty text for anything but a finite number. */
export function formatYen(value: unknown): string {
  return typeof value === 'number' && Number.isFinite(value) ? `¥${formatNumberJa(value)}` : '';
}

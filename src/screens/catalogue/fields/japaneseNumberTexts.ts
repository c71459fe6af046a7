const numberFormat = new Intl.NumberFormat('ja-JP', {
  maximumFractionDigits: 3,
  signDisplay: 'negative',
});
const percentFormat = new Intl.NumberFormat('ja-JP', {
  style: 'percent',
  maximumFractionDigits: 2,
  signDisplay: 'negative',
});

export function formatNumberJa(value: number): string {
  return numberFormat.format(value);
}

/** The empty text for anything but a finite number. */
export function formatYen(value: unknown): string {
  return typeof value === 'number' && Number.isFinite(value) ? `¥${formatNumberJa(value)}` : '';
}

export function formatPercent(ratio: number): string {
  return percentFormat.format(ratio);
}

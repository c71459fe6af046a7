/** Null when the bytes are not valid Shift_JIS. */
export function shiftJisTextOf(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder('shift_jis', { fatal: true }).decode(bytes);
  } catch {
    return null;
  }
}

export function productPhotoUrlOf(value: unknown): string | null {
  const scheme = 'https://';
  return typeof value === 'string' && value.startsWith(scheme) && value.length > scheme.length
    ? value
    : null;
}

/** In code points, as the server counts: a surrogate pair is one. */
export function textLengthOf(text: string): number {
  return Array.from(text).length;
}

export function isOverMaxLength(text: string, maximum: number | null): boolean {
  return maximum !== null && textLengthOf(text) > maximum;
}

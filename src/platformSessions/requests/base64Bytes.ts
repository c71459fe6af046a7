// String.fromCharCode takes its characters as arguments, and there is a limit to those.
const BYTES_AT_ONCE = 0x8000;

export function base64OfBytes(bytes: Uint8Array): string {
  let characters = '';
  for (let start = 0; start < bytes.length; start += BYTES_AT_ONCE) {
    characters += String.fromCharCode(...bytes.subarray(start, start + BYTES_AT_ONCE));
  }
  return btoa(characters);
}

/** Throws when the text is not base64. */
export function bytesOfBase64(base64: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
}

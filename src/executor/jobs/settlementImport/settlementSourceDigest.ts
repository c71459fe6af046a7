/** SHA-256 of the bodies in the order in which they were received, as lower-case hexadecimal digits. */
export async function sourceBodySha256Of(byteArrays: readonly Uint8Array[]): Promise<string> {
  const joined = await new Blob(byteArrays.map((bytes) => new Uint8Array(bytes))).arrayBuffer();
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', joined));
  return [...digest].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

import { bytesOfBase64 } from '#executor/platformSessions/requests/base64Bytes.ts';

/** The download may still read the file after the press on the link. */
const ADDRESS_LIFETIME_MILLISECONDS = 60_000;

/** Hands the bytes to the window's own downloads. Throws when they aren't base64. */
export function downloadFile({
  contentBase64,
  contentType,
  fileName,
}: {
  readonly fileName: string;
  readonly contentType: string;
  readonly contentBase64: string;
}): void {
  const file = new Blob([bytesOfBase64(contentBase64)], { type: contentType });
  const address = URL.createObjectURL(file);
  setTimeout(() => URL.revokeObjectURL(address), ADDRESS_LIFETIME_MILLISECONDS);
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
}

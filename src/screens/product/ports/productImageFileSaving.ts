import { bytesOfBase64 } from '#executor/platformSessions/requests/base64Bytes.ts';
import type { ProductImageFile } from './productServerPorts.ts';

export type ProductImageFileSaving = {
  /** Gives whether the file was handed to the window's downloads. */
  readonly saveImageFile: (imageFile: ProductImageFile) => Promise<boolean>;
};

/** The download may still read the file after the press on the link. */
const ADDRESS_LIFETIME_MILLISECONDS = 60_000;

export function createProductImageFileSaving(): ProductImageFileSaving {
  return {
    saveImageFile: async (imageFile) => {
      try {
        download(imageFile);
        return true;
      } catch (failure) {
        console.error(
          `[productImageFileSaving] 写真 ${imageFile.fileName} をファイルにできなかった`,
          failure,
        );
        return false;
      }
    },
  };
}

function download({ fileName, contentType, contentBase64 }: ProductImageFile): void {
  const file = new Blob([bytesOfBase64(contentBase64)], { type: contentType });
  const address = URL.createObjectURL(file);
  setTimeout(() => URL.revokeObjectURL(address), ADDRESS_LIFETIME_MILLISECONDS);
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
}

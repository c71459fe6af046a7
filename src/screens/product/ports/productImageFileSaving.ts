import { downloadFile } from '#screens/kit/operations/downloadFile.ts';
import type { ProductImageFile } from '#screens/server/product/productDetailScreenServer.ts';

export type ProductImageFileSaving = {
  /** Gives whether the file was handed to the window's downloads. */
  readonly saveImageFile: (imageFile: ProductImageFile) => Promise<boolean>;
};

export function createProductImageFileSaving(): ProductImageFileSaving {
  return {
    saveImageFile: async (imageFile) => {
      try {
        downloadFile(imageFile);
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

import type { PlatformDisplayName } from '#screens/catalogue/confirmations/confirmationDialogContent.ts';
import { ConfirmedSendingEnd } from '#screens/catalogue/confirmations/confirmedSending.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';
import type { SaveOutcome } from '#screens/catalogue/saving/savedField.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { sendAskingSeller } from '#screens/server/product/requestedConfirmationSending.ts';
import { contentSavingResultOf } from './contentSavingAnswers.ts';

export type ContentSendingParts = {
  readonly serverPort: Pick<ProductDetailServerPort, 'editProductContent'>;
  readonly productId: number;
  readonly platformNames: readonly PlatformDisplayName[];
};

/** Asks the seller first when a cleared SKU or JAN would also go from the listings. */
export async function sendProductContentEdit(
  { serverPort, productId, platformNames }: ContentSendingParts,
  edit: ProductContentEdit,
): Promise<SaveOutcome> {
  const { end, answer } = await sendAskingSeller(
    (isConfirmed) =>
      serverPort.editProductContent(
        productId,
        edit,
        isConfirmed,
        ScreenOperation.SAVE_PRODUCT_CONTENT,
      ),
    platformNames,
  );
  return contentSavingResultOf(answer, end === ConfirmedSendingEnd.DECLINED);
}

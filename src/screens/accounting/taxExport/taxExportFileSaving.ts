import { downloadFile } from '#screens/kit/operations/downloadFile.ts';
import { AccountingScreenErrorNumber } from '../accountingScreenErrorNumber.ts';

export type TaxExportFileSaving = {
  /** Gives whether the file was handed over for saving. Where it goes is up to the seller. */
  readonly saveTaxExportFile: (fileName: string, fileInBase64: string) => Promise<boolean>;
};

/** Saves through the window's own downloads. */
export function createTaxExportFileSaving(): TaxExportFileSaving {
  return {
    saveTaxExportFile: async (fileName, fileInBase64) => {
      try {
        // The bytes stay as they are: the server chose an encoding that the tax software reads.
        downloadFile({ fileName, contentType: 'text/csv', contentBase64: fileInBase64 });
        return true;
      } catch (failure) {
        console.error(
          `[accountingScreen] ${AccountingScreenErrorNumber.TAX_EXPORT_FILE_NOT_SAVED.number} CSV（${fileName}）を保存できなかった`,
          failure,
        );
        return false;
      }
    },
  };
}

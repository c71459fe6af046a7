import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { taxExportFilesOf } from '#screens/catalogue/accounting/taxExportRequest.ts';
import { SettlementDateKind, TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { sampleTaxExportDoneBody } from '../sampleAccountingScreen.ts';
import { TaxExportResult } from './TaxExportResult.tsx';
import { createTaxExportFileSaving } from './taxExportFileSaving.ts';
import { describeTaxExportDone } from './taxExportResult.ts';

const request = {
  taxSoftware: TaxSoftware.FREEE,
  dateKind: SettlementDateKind.SALES,
  periodFrom: '2024-04-01',
  periodTo: '2024-04-30',
  optionFeeHandling: null,
  optionFeeLedgerAccountName: null,
};

test('several files are numbered', () => {
  expect(taxExportFilesOf(request, [])).toStrictEqual([]);
  expect(taxExportFilesOf(request, ['one'])).toStrictEqual([
    { fileName: 'selvio_freee_2024-04-01_2024-04-30.csv', fileInBase64: 'one' },
  ]);
  expect(taxExportFilesOf(request, ['one', 'two'])).toStrictEqual([
    { fileName: 'selvio_freee_2024-04-01_2024-04-30_1.csv', fileInBase64: 'one' },
    { fileName: 'selvio_freee_2024-04-01_2024-04-30_2.csv', fileInBase64: 'two' },
  ]);
});

test('a file that the browser held back is saved by its name', async () => {
  const body = sampleTaxExportDoneBody({ csvFilesInBase64: ['one', 'two'] });
  const importStatuses = { historyReadingErrorNumber: null, statusesByPlatform: new Map() };
  const onSaveFile = vi.fn();
  draw(
    <TaxExportResult
      resultView={describeTaxExportDone(body, request, importStatuses, [])}
      unsavedFilesNotice={null}
      onSaveFile={onSaveFile}
      onOpenDescriptionSetting={() => {}}
    />,
  );
  await page.getByRole('button', { name: /_2\.csv$/ }).click();
  expect(onSaveFile).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ fileInBase64: 'two' }),
  );
});

test('a file is downloaded byte for byte, and one that is not base64 is told', async () => {
  const downloads: { readonly name: string; readonly file: Promise<ArrayBuffer> }[] = [];
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    const file = fetch(this.href).then((answer) => answer.arrayBuffer());
    downloads.push({ name: this.download, file });
  });
  onTestFinished(() => click.mockRestore());
  const { saveTaxExportFile } = createTaxExportFileSaving();
  // 弥生 in Shift_JIS with a line end.
  const bytes = [0x96, 0xed, 0x90, 0xb6, 0x0d, 0x0a];
  expect(await saveTaxExportFile('a.csv', btoa(String.fromCharCode(...bytes)))).toBe(true);
  expect(await saveTaxExportFile('b.csv', '弥生')).toBe(false);
  expect(downloads.map(({ name }) => name)).toStrictEqual(['a.csv']);
  expect([...new Uint8Array((await downloads[0]?.file) ?? new ArrayBuffer())]).toStrictEqual(bytes);
});

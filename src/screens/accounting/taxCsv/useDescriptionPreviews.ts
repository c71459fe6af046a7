import { useEffect, useRef, useState } from 'react';
import type {
  DescriptionPreviews,
  TaxCsvDraft,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import type { TaxCsvSettingPort } from '#screens/server/accounting/taxCsvSettingServer.ts';
import { previewsAfterAnswer } from './descriptionSamples.ts';

/** What the descriptions that the seller is writing become, as the server would write them. */
export function useDescriptionPreviews(
  server: TaxCsvSettingPort,
  settings: TaxCsvSettings | null,
  draft: TaxCsvDraft | null,
): DescriptionPreviews | null {
  const [previews, setPreviews] = useState<DescriptionPreviews | null>(null);
  const latestRequest = useRef({ number: 0, content: '' });
  const taxSoftware = settings?.taxSoftware;
  const lines = draft?.lines;
  useEffect(() => {
    if (!taxSoftware || !lines) return;
    const templates = lines.map((line) => line.descriptionTemplate);
    const content = JSON.stringify([taxSoftware, ...templates]);
    // New accounts and names change the lines, but no description.
    if (content === latestRequest.current.content) return;
    const requestNumber = latestRequest.current.number + 1;
    latestRequest.current = { number: requestNumber, content };
    server.previewTaxCsvDescriptions(taxSoftware, templates).then(
      (answer) =>
        setPreviews((current) =>
          previewsAfterAnswer(current, { requestNumber, answer }, latestRequest.current.number),
        ),
      // The samples shown before stay.
      () => {},
    );
  }, [server, taxSoftware, lines]);
  return previews;
}

import { useEffect } from 'react';
import { unnumberedReasonCodesOf } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';

/** Tells Selvio's makers of reasons that the server gave without an error number. */
export function useUnnumberedReasonRecord(
  operationLabel: string,
  items: readonly {
    readonly declinedReason: string | null;
    readonly errorNumber: string | null;
  }[],
): void {
  const { failureReportingPort } = useScreenHost();
  const codesText = unnumberedReasonCodesOf(
    items.map(({ declinedReason, errorNumber }) => ({ reasonCode: declinedReason, errorNumber })),
  ).join(',');
  useEffect(() => {
    if (codesText === '') return;
    failureReportingPort?.reportFailure({
      operationName: `bulk_declined_reason_without_error_number:${operationLabel}`,
      description: `${operationLabel}: サーバの番号の無い見送りの理由（画面の番号の欄は「なし」）`,
      details: { reasonCodes: codesText.split(',') },
    });
  }, [codesText, operationLabel, failureReportingPort]);
}

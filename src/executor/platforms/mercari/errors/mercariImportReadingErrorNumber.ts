import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const MercariImportReadingErrorNumber = {
  SELLING_LIST_POSITION_MALFORMED: {
    number: 'E-ADAPTER-160',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '出品中の一覧の続きの位置が「数字:数字」でない（{nextPagePosition}）。正しい位置は、この読み取りが前のページで返したものだけ（最初のページは null）',
    howToFix: '返された位置を変えずに渡す。ほかのフリマやほかの一覧の位置は渡さない',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

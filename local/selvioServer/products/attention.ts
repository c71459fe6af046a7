import { z } from 'zod';

/** Something on a product that waits for its seller. */
export const attentionFields = z.strictObject({
  kind: z.enum([
    'LISTING_FAILED',
    'WARNING_REPLY_AWAITED',
    'LISTING_RESULT_UNCERTAIN',
    'LISTING_FAILURES_CONTINUING',
    'CONTENT_SYNC_FAILED',
    'WITHDRAWAL_FAILED',
    'PLATFORM_PRICE_MISMATCH',
    'PLATFORM_LISTING_FIELD_MISMATCH',
    'DOUBLE_SALE_UNCONFIRMED',
    'SALE_CANCELLATION_REPLY_AWAITED',
    'SALE_INTAKE_UNCONFIRMED',
    'WAITING_FOR_LOGIN',
    'WAITING_FOR_APP_UPDATE',
    'SALES_LIST_UNREADABLE',
    'BUNDLE_REQUEST_REPLY_AWAITED',
    'BUNDLE_PAGE_CONFIRMATION_AWAITED',
    'BUNDLE_ACCEPT_FAILED',
    'BUNDLE_ACCEPT_UNCERTAIN',
  ]),
  subject_id: z.int(),
  subject_kind: z.enum([
    'LISTING_TASK',
    'LISTING_PAGE',
    'LISTING_SWITCH',
    'VARIATION',
    'SALE_CANCELLATION',
    'SALE_INTAKE',
    'PLATFORM_ACCOUNT',
    'BUNDLE_REQUEST',
    'SELLER',
    'BULK_OPERATION',
  ]),
  platform_account_id: z.int().nullable(),
  warning_content_hash: z.string().nullable(),
  is_failure_retryable: z.boolean(),
  listing_warning: z.strictObject({ content: z.json() }).optional(),
  content_issue_warning: z
    .strictObject({
      error_number: z.string().nullable(),
      platform_error_code: z.string().nullable(),
      platform_message: z.string().nullable(),
    })
    .optional(),
  cancellation_question: z.record(z.string(), z.json()).optional(),
});

export type Attention = z.infer<typeof attentionFields>;

/** The kinds of marketplace work that the server hands out. */
export enum TaskKind {
  PAGE_SYNC_TASK = 'PAGE_SYNC_TASK',
  LISTING_TASK = 'LISTING_TASK',
  SALE_INTAKE = 'SALE_INTAKE',
  IMPORT_REQUEST = 'IMPORT_REQUEST',
  COMMENT_TASK = 'COMMENT_TASK',
  BUNDLE_ACCEPT_TASK = 'BUNDLE_ACCEPT_TASK',
  PURCHASE_GREETING_TASK = 'PURCHASE_GREETING_TASK',
}

/** How many tasks of one kind the server would give for one account. */
export type ClaimableTaskCount = {
  readonly platformAccountId: string;
  readonly taskKind: TaskKind;
  readonly claimableCount: number;
};

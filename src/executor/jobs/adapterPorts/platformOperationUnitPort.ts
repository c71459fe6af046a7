export enum PlatformOperationUnitKind {
  LISTING = 'LISTING',
  LIST_PAGE = 'LIST_PAGE',
  LISTING_VIEW = 'LISTING_VIEW',
  PAGE_SYNC = 'PAGE_SYNC',
  LOGIN_CHECK = 'LOGIN_CHECK',
  SENDING = 'SENDING',
  CATEGORY_INFERENCE = 'CATEGORY_INFERENCE',
  SETTLEMENT_READING = 'SETTLEMENT_READING',
}

type OperationUnit = {
  readonly platformCode: string;
  readonly unitKind: PlatformOperationUnitKind;
};

export type PlatformOperationUnits = {
  readonly openOperationUnit: (unit: OperationUnit & { readonly isOfJob?: boolean }) => void;
  readonly closeOperationUnit: (unit: OperationUnit) => void;
};

/** A whole piece of a job's work. The pacing rests between units, not within one. */
export async function runInPlatformOperationUnit<Result>(
  operationUnits: PlatformOperationUnits,
  unit: OperationUnit,
  operation: () => Promise<Result>,
): Promise<Result> {
  operationUnits.openOperationUnit({ ...unit, isOfJob: true });
  try {
    return await operation();
  } finally {
    operationUnits.closeOperationUnit(unit);
  }
}

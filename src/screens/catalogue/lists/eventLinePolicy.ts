export enum EventMarkTone {
  ATTENTION = 'attention',
  SOLD = 'sold',
  PLAIN = 'plain',
}

export enum EventOperationWeight {
  /** Settles the event: answers, tries again, withdraws. */
  SETTLING = 'settling',
  /** Takes the seller elsewhere. */
  MOVING = 'moving',
}

/** What an event line offers. */
export enum EventLineActionKind {
  /** A primary operation and at most one quiet operation. */
  OPERATIONS = 'operations',
  /** The whole line opens something. */
  DESTINATION = 'destination',
  NONE = 'none',
}

export enum EventOperationPress {
  START = 'start',
  SHOW_UNAVAILABLE_REASON = 'show-unavailable-reason',
  IGNORE = 'ignore',
}

export function eventOperationPressOf(operation: {
  readonly isSending?: boolean;
  readonly unavailableReason?: string | null;
}): EventOperationPress {
  if (operation.isSending) return EventOperationPress.IGNORE;
  return operation.unavailableReason
    ? EventOperationPress.SHOW_UNAVAILABLE_REASON
    : EventOperationPress.START;
}

export function isEventDestinationMarkShown(action: {
  readonly kind: EventLineActionKind;
}): boolean {
  return action.kind === EventLineActionKind.DESTINATION;
}

export function eventGroupCountTextOf(count: number | null | undefined): string | null {
  return count === null || count === undefined ? null : String(count);
}

import { SelvioError } from '#shared/errors/numberedError.ts';

// Reported and never thrown. The app metrics count them by their names, which are set as texts so that
// they survive minifying.

export class FirstCreationRequestTimeNotKeptError extends SelvioError {
  override readonly name: string = 'FirstCreationRequestTimeNotKeptError';
}

export class InboxReadFailedError extends SelvioError {
  override readonly name: string = 'InboxReadFailedError';
}

export class JobPopulationNotReadError extends SelvioError {
  override readonly name: string = 'JobPopulationNotReadError';
}

export class PersistentJobFailureNoticeStartedError extends SelvioError {
  override readonly name: string = 'PersistentJobFailureNoticeStartedError';
}

export class WatchedTradeNotReadError extends SelvioError {
  override readonly name: string = 'WatchedTradeNotReadError';
}

export class BulkPriceChangeNotSettledError extends SelvioError {
  override readonly name: string = 'BulkPriceChangeNotSettledError';
}

export class AcceptedTradeMessageSendingNotKeptError extends SelvioError {
  override readonly name: string = 'AcceptedTradeMessageSendingNotKeptError';
}

import { AcceptedTradeMessageSendingNotKeptError } from '#executor/jobs/errors/jobErrors.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { KeptRecord } from '#shared/deviceStorage/keptRecord.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { ErrorMessageValues, ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { InboxErrorNumber } from '../errors/inboxErrorNumber.ts';
import type { TradeMessageSendingState } from '../shared/platformMessagePolicy.ts';
import {
  ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME,
  type AcceptedSendingReading,
  type AcceptedSendings,
  acceptedSendingOf,
  acceptedSendingsOf,
  acceptedSendingsWithAcceptance,
  acceptedSendingsWithState,
} from './acceptedTradeMessageSendingsLog.ts';

export type AcceptanceKeeping =
  { readonly isKept: false } | { readonly isKept: true; readonly isAcceptedBefore: boolean };

/** Outlives the executor window, so that no reply is sent twice. */
export class AcceptedTradeMessageSendings {
  readonly #notes;
  readonly #jobFailures: JobPorts['jobFailures'];

  constructor({
    deviceStorage,
    jobFailures,
  }: {
    readonly deviceStorage: DeviceStorage;
    readonly jobFailures: JobPorts['jobFailures'];
  }) {
    const name = ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME;
    this.#notes = new KeptRecord(deviceStorage, name, acceptedSendingsOf);
    this.#jobFailures = jobFailures;
  }

  /** Not kept means: don't send. */
  async keepAcceptance(sendingId: string, now: Date): Promise<AcceptanceKeeping> {
    let isAcceptedBefore = false;
    const isKept = await this.#change(
      (sendings) => {
        isAcceptedBefore = acceptedSendingOf(sendings, sendingId) !== null;
        return isAcceptedBefore
          ? sendings
          : acceptedSendingsWithAcceptance(sendings, sendingId, now);
      },
      InboxErrorNumber.TRADE_MESSAGE_SENDING_NOT_KEPT,
      { sendingId },
    );
    return isKept ? { isKept, isAcceptedBefore } : { isKept };
  }

  async keepSendingState(sendingId: string, sendingState: TradeMessageSendingState): Promise<void> {
    await this.#change(
      (sendings) => acceptedSendingsWithState(sendings, sendingId, sendingState),
      InboxErrorNumber.TRADE_MESSAGE_SENDING_STATE_NOT_KEPT,
      { sendingId, sendingStateKind: sendingState.kind },
    );
  }

  /** For a reply that surely never went out: asked for again, it is sent. */
  async forgetAcceptance(sendingId: string): Promise<void> {
    await this.#change((sendings) => sendings.filter((one) => one.sendingId !== sendingId), null, {
      sendingId,
    });
  }

  async readAcceptedSending(sendingId: string): Promise<AcceptedSendingReading> {
    const sendings = await this.#notes.read();
    if (sendings) return { isRead: true, acceptedSending: acceptedSendingOf(sendings, sendingId) };
    this.#report(InboxErrorNumber.ACCEPTED_TRADE_MESSAGE_SENDINGS_NOT_IN_SHAPE, { sendingId });
    return { isRead: false };
  }

  async #change(
    change: (sendings: AcceptedSendings) => AcceptedSendings,
    notWritten: ErrorNumberEntry | null,
    values: ErrorMessageValues,
  ): Promise<boolean> {
    const keeping = await this.#notes.change(change);
    if (keeping.isKept) return true;
    const error = keeping.isInShape
      ? notWritten
      : InboxErrorNumber.ACCEPTED_TRADE_MESSAGE_SENDINGS_NOT_IN_SHAPE;
    if (error) this.#report(error, values);
    return false;
  }

  #report(error: ErrorNumberEntry, values: ErrorMessageValues): void {
    this.#jobFailures.reportUnexpectedJobFailure(
      new AcceptedTradeMessageSendingNotKeptError(error, values),
    );
  }
}

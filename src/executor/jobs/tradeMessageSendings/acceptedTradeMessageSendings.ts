import { AcceptedTradeMessageSendingNotKeptError } from '#executor/jobs/errors/jobErrors.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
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

/** Outlives the executor window, so that no reply is sent twice. No operation throws. */
export class AcceptedTradeMessageSendings {
  readonly #deviceStorage: DeviceStorage;
  readonly #jobFailures: JobPorts['jobFailures'];
  #lastStep: Promise<unknown> = Promise.resolve();

  constructor(ports: {
    readonly deviceStorage: DeviceStorage;
    readonly jobFailures: JobPorts['jobFailures'];
  }) {
    this.#deviceStorage = ports.deviceStorage;
    this.#jobFailures = ports.jobFailures;
  }

  /** Not kept means: don't send. */
  keepAcceptance(sendingId: string, now: Date): Promise<AcceptanceKeeping> {
    return this.#inTurn<AcceptanceKeeping>({ isKept: false }, async () => {
      const sendings = await this.#read(sendingId);
      if (!sendings) return { isKept: false };
      if (acceptedSendingOf(sendings, sendingId)) return { isKept: true, isAcceptedBefore: true };
      const isWritten = await this.#write(acceptedSendingsWithAcceptance(sendings, sendingId, now));
      if (isWritten) return { isKept: true, isAcceptedBefore: false };
      this.#report(InboxErrorNumber.TRADE_MESSAGE_SENDING_NOT_KEPT, { sendingId });
      return { isKept: false };
    });
  }

  keepSendingState(sendingId: string, sendingState: TradeMessageSendingState): Promise<void> {
    return this.#inTurn<void>(undefined, async () => {
      const sendings = await this.#read(sendingId);
      if (!sendings || !acceptedSendingOf(sendings, sendingId)) return;
      if (await this.#write(acceptedSendingsWithState(sendings, sendingId, sendingState))) return;
      this.#report(InboxErrorNumber.TRADE_MESSAGE_SENDING_STATE_NOT_KEPT, {
        sendingId,
        sendingStateKind: sendingState.kind,
      });
    });
  }

  /** For one that surely never went out: asked for again, it is sent. */
  forgetAcceptance(sendingId: string): Promise<void> {
    return this.#inTurn<void>(undefined, async () => {
      const sendings = await this.#read(sendingId);
      if (sendings) await this.#write(sendings.filter((one) => one.sendingId !== sendingId));
    });
  }

  readAcceptedSending(sendingId: string): Promise<AcceptedSendingReading> {
    return this.#inTurn<AcceptedSendingReading>({ isRead: false }, async () => {
      const sendings = await this.#read(sendingId);
      return sendings
        ? { isRead: true, acceptedSending: acceptedSendingOf(sendings, sendingId) }
        : { isRead: false };
    });
  }

  async #read(sendingId: string): Promise<AcceptedSendings | null> {
    const sendings = acceptedSendingsOf(
      await this.#deviceStorage.readStoredValue(ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME),
    );
    if (!sendings) {
      this.#report(InboxErrorNumber.ACCEPTED_TRADE_MESSAGE_SENDINGS_NOT_IN_SHAPE, { sendingId });
    }
    return sendings;
  }

  async #write(sendings: AcceptedSendings): Promise<boolean> {
    const outcome = await this.#deviceStorage.writeStoredValue(
      ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME,
      sendings,
    );
    return outcome === DeviceStorageWriteOutcome.WRITTEN;
  }

  #report(error: ErrorNumberEntry, values: ErrorMessageValues): void {
    this.#jobFailures.reportUnexpectedJobFailure(
      new AcceptedTradeMessageSendingNotKeptError(error, values),
    );
  }

  /** Two sendings must not overwrite each other's entries. */
  #inTurn<Answer>(answerOfFailure: Answer, step: () => Promise<Answer>): Promise<Answer> {
    const answer = this.#lastStep.then(step).catch((failure: unknown) => {
      this.#jobFailures.reportUnexpectedJobFailure(failure);
      return answerOfFailure;
    });
    this.#lastStep = answer;
    return answer;
  }
}

import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** Whether this PC is the one that works on the marketplaces. */
export enum OperatingDeviceView {
  THIS_DEVICE_OPERATING = 'THIS_DEVICE_OPERATING',
  OTHER_DEVICE_OPERATING = 'OTHER_DEVICE_OPERATING',
  UNDETERMINED = 'UNDETERMINED',
}

export type DecidedOperatingDeviceView =
  | { readonly view: OperatingDeviceView.THIS_DEVICE_OPERATING }
  | {
      readonly view: Exclude<OperatingDeviceView, OperatingDeviceView.THIS_DEVICE_OPERATING>;
      readonly notice: CustomerNotice;
    };

/** From the server's answer to whether this PC is the main one, or to its becoming so. */
export function decideOperatingDeviceView(answer: ServerAnswer): DecidedOperatingDeviceView {
  if (answer.kind === ServerAnswerKind.DONE) {
    return { view: OperatingDeviceView.THIS_DEVICE_OPERATING };
  }
  const isOtherDeviceOperating =
    answer.kind === ServerAnswerKind.REFUSED && answer.refusalReason === 'OTHER_DEVICE_OPERATING';
  return {
    view: isOtherDeviceOperating
      ? OperatingDeviceView.OTHER_DEVICE_OPERATING
      : OperatingDeviceView.UNDETERMINED,
    notice: noticeOfFailedAnswer(answer),
  };
}

import { DoubleSaleAnswerWindow } from './DoubleSaleAnswerWindow.tsx';
import { NotificationAnswerWindow } from './NotificationAnswerWindow.tsx';
import {
  type AnswerWindowPorts,
  type NotificationAnswerOpening,
  NotificationAnswerWindowKind,
} from './notificationAnswerOpening.ts';

/** The window that an opening leads to. Nothing where its ports are missing. */
export function AnswerSheetOfOpening({
  opening,
  ports,
  productCoverImageUrl = null,
  onClosed,
}: {
  readonly opening: NotificationAnswerOpening;
  readonly ports: AnswerWindowPorts;
  readonly productCoverImageUrl?: string | null;
  readonly onClosed: () => void;
}) {
  const { answerPorts, doubleSaleAcknowledgementPort, doubleSaleAnswerServerPort } = ports;
  if (opening.kind === NotificationAnswerWindowKind.DOUBLE_SALE_ANSWER) {
    return (
      doubleSaleAnswerServerPort && (
        <DoubleSaleAnswerWindow
          notificationId={opening.notificationId}
          serverPort={doubleSaleAnswerServerPort}
          acknowledgementPort={doubleSaleAcknowledgementPort}
          followUpPorts={answerPorts}
          productCoverImageUrl={productCoverImageUrl}
          onClosed={onClosed}
        />
      )
    );
  }
  return (
    answerPorts && (
      <NotificationAnswerWindow opening={opening} ports={answerPorts} onClosed={onClosed} />
    )
  );
}
